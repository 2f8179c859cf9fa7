/** The camera, and what looks at its pictures. Each is a file of the words that stand on what was photographed. */

import { randomUUID } from 'node:crypto'
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Device, Packages } from './device'
import { Emitter } from './emitter'

export function pictureModules({ folder, state }: Device): Packages {
  const directories = {
    documentDirectory: pathToFileURL(join(folder, 'files/')).href,
    cacheDirectory: pathToFileURL(join(folder, 'cache/')).href,
  }
  const keep = (words: string) => {
    const uri = `${directories.cacheDirectory}${randomUUID()}.jpg`
    writeFileSync(fileURLToPath(uri), words)
    return { uri }
  }
  const read = (uri: string) => readFileSync(fileURLToPath(uri), 'utf8')
  class FileSystemFile extends Emitter {
    constructor(readonly uri: string) {
      super()
    }
    get exists() {
      return existsSync(fileURLToPath(this.uri))
    }
    get size() {
      return statSync(fileURLToPath(this.uri)).size
    }
    validatePath() {}
    delete() {
      rmSync(fileURLToPath(this.uri))
    }
  }

  return {
    'expo-camera': {
      ExpoCamera: {
        ViewPrototypes: {
          ExpoCamera: { takePicture: async (_options: object) => keep(state.beforeCamera) },
        },
      },
    },
    'expo-image-picker': {
      ExponentImagePicker: {
        getCameraPermissionsAsync: async () => ({ granted: true }),
        launchCameraAsync: async (_options: object) => new Promise(() => {}),
        getPendingResultAsync: async () => null,
      },
    },
    'expo-image-manipulator': {
      ExpoImageManipulator: {
        manipulate: (uri: string) => ({
          resize(_size: object) {},
          renderAsync: async () => ({ saveAsync: async (_options: object) => keep(read(uri)) }),
        }),
      },
    },
    'react-native': {
      ImageLoader: { getSize: async (_uri: string) => ({ width: 3000, height: 4000 }) },
    },
    '@react-native-ml-kit/barcode-scanning': {
      BarcodeScanning: { scan: async (_uri: string) => [] },
    },
    '@react-native-ml-kit/text-recognition': {
      TextRecognition: {
        recognize: async (uri: string, _script: string) => ({
          blocks: [{ lines: read(uri).split('\n').map(placeLine) }],
        }),
      },
    },
    'expo-file-system': {
      FileSystem: { ...directories, FileSystemFile, FileSystemDirectory: class extends Emitter {} },
    },
  }
}

function placeLine(text: string, index: number) {
  const frame = { left: 0, top: index * 100, width: 500, height: 50 }
  return { text, frame, elements: [] }
}
