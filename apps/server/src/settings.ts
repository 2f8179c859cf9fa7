/** All that environment variables set. It is checked before the server touches anything; an empty one is unset. */

import { isIP } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'
import {
  APP_ENVS,
  type AppEnv,
  normalizeAppVersion,
  type VersionGateConfig,
} from '@corvane/shared/records'
import type { ModelAddress } from './assistant/models/chatEndpoint'
import type { DatabasePlace } from './database/openDatabase'
import { StartFailure } from './startFailure'

export interface Settings extends DatabasePlace {
  readonly host: string
  /** 0 takes any free port. */
  readonly port: number
  /** A port that nobody chose may give way to the next one, unless a shop's proxy leads to it. */
  readonly isPortFixed: boolean
  /** Under which customers reach this server, without a closing "/"; otherwise as the shop does. */
  readonly publicUrl: string | undefined
  /** Except in production, SMS codes appear on a page of this machine. */
  readonly environment: AppEnv
  readonly versions: VersionGateConfig
  /** The address that opens the mini-program; without it there is none. */
  readonly miniProgramUrl: string | undefined
  /** Where users find help; without it none is offered. */
  readonly customerServiceUrl: string | undefined
  /** Without one the rules answer: they need no service and no key. */
  readonly assistantModel: ModelAddress | undefined
  readonly slipReader: ModelAddress | 'own' | 'off'
  /** Without one, devices listen by themselves, or users write. */
  readonly speechModel: ModelAddress | undefined
}

type Environment = Readonly<Record<string, string | undefined>>

export function readSettings(environment: Environment): Settings {
  const assistant = readChoice(environment, 'CORVANE_ASSISTANT_MODEL', ['rules', 'http'])
  const slipReader = readChoice(environment, 'CORVANE_SLIP_READER', ['own', 'http', 'off'])
  return {
    host: readHost(environment),
    port: readPort(environment),
    isPortFixed: Boolean(environment.CORVANE_PORT) || environment.CORVANE_ENV === 'production',
    dataFolder: environment.CORVANE_DATA || join(homedir(), '.corvane'),
    databaseUrl: readDatabaseUrl(environment),
    publicUrl: readPublicUrl(environment),
    // Misspelt, "production" would leave the codes of all users on a page.
    environment: readChoice(environment, 'CORVANE_ENV', APP_ENVS),
    versions: {
      androidMinVersion: readVersion(environment, 'CORVANE_ANDROID_MIN_VERSION'),
      iosMinVersion: readVersion(environment, 'CORVANE_IOS_MIN_VERSION'),
      recommendedVersion: readVersion(environment, 'CORVANE_RECOMMENDED_VERSION'),
      forceUpdateMessage: environment.CORVANE_FORCE_UPDATE_MESSAGE ?? '',
      suggestedUpdateMessage: environment.CORVANE_SUGGESTED_UPDATE_MESSAGE ?? '',
    },
    miniProgramUrl: readLink(environment, 'CORVANE_MINI_PROGRAM_URL'),
    customerServiceUrl: readLink(environment, 'CORVANE_CUSTOMER_SERVICE_URL'),
    assistantModel: assistant === 'http' ? readModel(environment, 'CORVANE_ASSISTANT') : undefined,
    slipReader: slipReader === 'http' ? readModel(environment, 'CORVANE_SLIP_READER') : slipReader,
    speechModel: environment.CORVANE_SPEECH_URL
      ? readModel(environment, 'CORVANE_SPEECH')
      : undefined,
  }
}

/** The first choice is the usual one. */
function readChoice<Choice extends string>(
  environment: Environment,
  name: string,
  choices: readonly [Choice, ...Choice[]],
): Choice {
  const text = environment[name] || choices[0]
  const choice = choices.find((known) => known === text)
  if (choice) return choice
  const others = choices.slice(0, -1).join(', ')
  throw wrong(`${name} is "${text}", not ${others} or ${choices.at(-1)}.`)
}

function readHost({ CORVANE_HOST: host }: Environment): string {
  // Only this machine by default; 0.0.0.0 lets the other devices of the shop's network in.
  if (!host) return '127.0.0.1'
  if (isIP(host) || /^[\w.-]+$/.test(host)) return host
  throw wrong(`CORVANE_HOST is "${host}", not the name or the address of a machine.`)
}

function readPort({ CORVANE_PORT: text }: Environment): number {
  if (!text) return 4300
  if (/^\d+$/.test(text) && Number(text) <= 65535) return Number(text)
  throw wrong(`CORVANE_PORT is "${text}", not a port from 0 to 65535.`)
}

/** Without repeating the address, which may have a password in it. */
function readDatabaseUrl({ DATABASE_URL: url }: Environment): string | undefined {
  if (!url) return undefined
  if (/^postgres(ql)?:/i.test(url)) return url
  throw wrong('DATABASE_URL must be the address of a database, beginning with postgres://.')
}

function readPublicUrl({ CORVANE_PUBLIC_URL: url }: Environment): string | undefined {
  if (!url) return undefined
  const address = URL.canParse(url) && new URL(url)
  if (address && /^https?:$/.test(address.protocol) && address.pathname === '/') {
    return address.origin
  }
  throw wrong(`CORVANE_PUBLIC_URL is "${url}", not an address such as https://shop.example.`)
}

/** Devices can't read a policy with a wrong version in it, and would never hear of an update. */
function readVersion(environment: Environment, name: string): string {
  const version = environment[name] ?? ''
  if (version === '' || normalizeAppVersion(version)) return version
  throw wrong(`${name} is "${version}", not a version such as 1.4.2.`)
}

function readLink(environment: Environment, name: string): string | undefined {
  const url = environment[name]
  if (!url || URL.canParse(url)) return url || undefined
  throw wrong(`${name} is "${url}", not an address.`)
}

/** Without repeating the address, which may have a key in it. */
function readModel(environment: Environment, prefix: string): ModelAddress {
  const url = environment[`${prefix}_URL`] ?? ''
  const model = environment[`${prefix}_NAME`]
  if (!URL.canParse(url) || !/^https?:/i.test(url)) {
    throw wrong(`${prefix}_URL must be the address of a model, beginning with https:// or http://.`)
  }
  if (!model) throw wrong(`${prefix}_NAME must be the name of the model at ${prefix}_URL.`)
  return { url, model, key: environment[`${prefix}_KEY`] ?? '' }
}

const wrong = (message: string) => new StartFailure('setting_wrong', message)
