/** `npm run publish-update`: phones with this version of the application fetch its code as it stands here. */

import { existsSync } from 'node:fs'
import { readFile, rename, rm } from 'node:fs/promises'
import { resolve } from 'node:path'
import appFile from '../apps/mobile/app.json'
import { CODE_FOLDER, signCode } from '../apps/server/src/phones/newerCode'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'
import { compressFiles } from './bundles'
import { runProgram } from './runProgram'

/** Made with the first project for phones; it is the only one that they trust. */
const KEY_FILE = 'apps/mobile/signing/code/private-key.pem'

try {
  await publishUpdate(readSettings(process.env).dataFolder, process.env.CORVANE_API_URL)
} catch (error) {
  reportFailure(error)
}

async function publishUpdate(dataFolder: string, server: string | undefined): Promise<void> {
  if (!server) {
    throw new StartFailure('setting_wrong', 'CORVANE_API_URL must name the server for phones.')
  }
  if (!existsSync(KEY_FILE)) {
    const message = `${KEY_FILE} is missing: phones run only what is signed with the key of their build.`
    throw new StartFailure('folder_unusable', message)
  }
  const { version } = appFile.expo
  const folder = resolve(dataFolder, CODE_FOLDER, version)
  const unfinished = `${folder}-unfinished`
  console.log('Building the application for Android and iOS …')
  const platforms = ['--platform', 'android', '--platform', 'ios']
  await runProgram('expo', ['export', ...platforms, '--output-dir', unfinished], {
    cwd: 'apps/mobile',
    env: { CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
  })
  const key = await readFile(KEY_FILE)
  await signCode({ folder: unfinished, version, server: server.replace(/\/+$/, ''), key })
  await compressFiles(unfinished)
  // Phones that find only a part of the former code keep what they have.
  await rm(folder, { recursive: true, force: true })
  await rename(unfinished, folder)
  console.log(
    `Phones with version ${version} fetch it from ${folder} and run it from their next start.`,
  )
}
