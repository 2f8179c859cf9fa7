/**
 * A phone made of software: runs the Android bundle in Node, over stand-ins for what Android and the libraries bring.
 * They have no more than the day asks for. Where it comes to ask for more, it fails and names what is missing.
 */

import { readFileSync } from 'node:fs'
import vm from 'node:vm'
import { bundle, findAndroidCode } from '../bundles'
import type { Device } from './device'
import { findLinkedPackages } from './linkedPackages'
import { openMemory } from './memory'
import { installModules } from './modules'
import { networkState } from './reactNative'
import { openRealm } from './realm'
import { openScreen } from './screen'
import { openViews } from './views'

interface PhoneOptions {
  /** Keeps what stays when the application is killed. */
  readonly folder: string
  /** The address of the application's server. */
  readonly server: string
}

export async function startPhone({ folder, server }: PhoneOptions) {
  const code = await bundle({ platform: 'android' })
  const realm = openRealm()
  const device: Device = {
    realm,
    views: openViews(realm),
    folder,
    server,
    memory: openMemory(folder),
    databases: new Set(),
    bluetooth: { isOn: true, receipts: [] },
    packages: await findLinkedPackages(),
    state: { isOnline: true },
  }
  installModules(device)
  realm.run(readScript(code))
  realm.run(START)
  const { bluetooth, state } = device
  return {
    ...openScreen(device),
    bluetooth,
    setOnline(isOnline: boolean) {
      state.isOnline = isOnline
      realm.tell('netInfo.networkStatusDidChange', networkState(state))
    },
    kill() {
      realm.kill()
      for (const database of device.databases) database.close()
    },
  }
}

const START = new vm.Script("RN$AppRegistry.runApplication('Corvane', { rootTag: 1 })")

let script: vm.Script | undefined

/** Compiled once for all starts. */
function readScript(folder: string): vm.Script {
  const code = findAndroidCode(folder)
  script ??= new vm.Script(readFileSync(code, 'utf8'), { filename: 'application.js' })
  return script
}
