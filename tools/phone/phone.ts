/**
 * A phone made of software: runs the Android bundle in Node, over stand-ins for what Android and the libraries bring.
 * They have no more than the day asks for. Where it comes to ask for more, it fails and names what is missing.
 */

import { readFileSync } from 'node:fs'
import vm from 'node:vm'
import { bundle, findAndroidCode } from '../bundles'
import { openDevice, type PhoneOptions } from './device'
import { findLinkedPackages } from './linkedPackages'
import { installModules } from './modules'
import { networkState } from './reactNative'
import { openScreen } from './screen'

export async function startPhone(options: PhoneOptions) {
  build ??= readBuild()
  const { script, packages } = await build
  const device = openDevice(options)
  const { realm, views, bluetooth, databases, state } = device
  installModules(device, packages)
  const startedAt = performance.now()
  realm.run(script)
  realm.run(new vm.Script("RN$AppRegistry.runApplication('Corvane', { rootTag: 1 })"))
  return {
    ...openScreen(device),
    bluetooth,
    setOnline(isOnline: boolean) {
      state.isOnline = isOnline
      realm.tell('netInfo.networkStatusDidChange', networkState(state))
    },
    holdBeforeCamera(...lines: readonly string[]) {
      state.beforeCamera = lines.join('\n')
    },
    openedLink: () => state.openedLink,
    /** From the start to what is on the screen, in ms. */
    startTime: () => views.drawnAt() - startedAt,
    kill() {
      realm.kill()
      for (const database of databases) database.close()
    },
  }
}

/** The same for all starts. */
let build: ReturnType<typeof readBuild> | undefined

async function readBuild() {
  const code = findAndroidCode(await bundle({ platform: 'android' }))
  const script = new vm.Script(readFileSync(code, 'utf8'), { filename: 'application.js' })
  return { script, packages: await findLinkedPackages() }
}
