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
  const evaluations = watchModules(realm.globals)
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
    /** What it took to show what is on the screen: modules evaluated, and ms from the start. */
    effort() {
      const drawnAt = views.drawnAt()
      const modules = evaluations.filter((time) => time <= drawnAt).length
      return { modules, ms: drawnAt - startedAt }
    },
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

type Factory = (...args: unknown[]) => unknown
type Define = (factory: Factory, ...rest: unknown[]) => void

/** When each module was evaluated. The bundle hands it over as a function, which is called when somebody first needs it. */
function watchModules(globals: object): readonly number[] {
  const evaluations: number[] = []
  let define: Define | undefined
  Object.defineProperty(globals, '__d', {
    get: () => define,
    set(own: Define) {
      define = (factory, ...rest) => {
        const evaluate: Factory = (...args) => {
          evaluations.push(performance.now())
          return factory(...args)
        }
        own(evaluate, ...rest)
      }
    },
  })
  return evaluations
}
