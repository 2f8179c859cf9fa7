/** What the application asks of Expo's modules, by the package that brings them. */

import { randomUUID } from 'node:crypto'
import appFile from '../../apps/mobile/app.json'
import type { Device, Packages } from './device'
import { Emitter } from './emitter'
import { fetchModule } from './requests'
import { sqliteModule } from './sqlite'

/** As the build tells the application. */
const BUILD = {
  environment: 'production',
  requestTimeoutMs: 30_000,
  appVersion: appFile.expo.version,
  versionCode: 1,
  applicationId: 'com.corvane.shop',
}

export function expoModules(device: Device): Packages {
  const { memory, server, realm, state } = device
  return {
    expo: { ExpoFetchModule: fetchModule(device) },
    'expo-constants': { ExponentConstants: { executionEnvironment: 'bare', manifest: '{}' } },
    'expo-crypto': {
      ExpoCrypto: { randomUUID: () => randomUUID() },
      ExpoCryptoAES: {
        EncryptionKey: class extends Emitter {},
        SealedData: class extends Emitter {},
      },
    },
    'expo-secure-store': {
      ExpoSecureStore: {
        getValueWithKeyAsync: async (key: string, _options: object) => memory.get(`secret ${key}`),
        setValueWithKeyAsync: async (text: string, key: string, _options: object) =>
          memory.set(`secret ${key}`, text),
      },
    },
    'expo-updates': {
      ExpoUpdates: {
        isEnabled: true,
        isUsingEmbeddedAssets: true,
        checkForUpdateAsync: async () => ({ isAvailable: false }),
      },
    },
    'expo-speech-recognition': {
      ExpoSpeechRecognition: {
        isRecognitionAvailable: () => true,
        requestPermissionsAsync: async () => ({ granted: true }),
        start(this: Emitter, _options: object) {
          state.hear = (transcript) =>
            realm.later(() => this.emit('result', { isFinal: true, results: [{ transcript }] }))
        },
        stop(this: Emitter) {
          state.hear = undefined
          realm.later(() => this.emit('end'))
        },
      },
    },
    'expo-sqlite': { ExpoSQLite: sqliteModule(device) },
    'runtime-config': { RuntimeConfigModule: { values: { ...BUILD, apiBaseUrl: server } } },
  }
}
