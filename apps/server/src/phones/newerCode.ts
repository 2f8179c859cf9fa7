/**
 * Code for phones that have the application already: they run it from their next start. What `expo export` has made lies
 * in a folder for each version, and beside it what phones are told of it. They run nothing that isn't signed.
 */

import { createHash, type KeyLike, randomUUID, sign } from 'node:crypto'
import { existsSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { z } from 'zod'

/** In the data folder, and in the addresses that phones ask. */
export const CODE_FOLDER = 'hot-updater'

const exportSchema = z.object({
  fileMetadata: z.record(
    z.string(),
    z.object({
      bundle: z.string(),
      assets: z.array(z.object({ path: z.string(), ext: z.string() })),
    }),
  ),
})

const signedSchema = z.object({ id: z.string(), description: z.string(), signature: z.string() })

interface Publication {
  /** The folder of the exported code. */
  readonly folder: string
  /** Of the application: it runs on no other. */
  readonly version: string
  /** The server's address for phones, without a closing "/". */
  readonly server: string
  readonly key: KeyLike
}

export async function signCode({ folder, version, server, key }: Publication): Promise<void> {
  const describe = async (path: string, fileExtension: string) => ({
    key: basename(path),
    hash: createHash('sha256')
      .update(await readFile(join(folder, path)))
      .digest('base64url'),
    contentType: 'application/octet-stream',
    fileExtension,
    url: `${server}/${CODE_FOLDER}/${version}/${path}`,
  })
  const { fileMetadata } = exportSchema.parse(await readJson(join(folder, 'metadata.json')))
  for (const [platform, { bundle, assets }] of Object.entries(fileMetadata)) {
    const id = randomUUID()
    const description = JSON.stringify({
      id,
      createdAt: new Date().toISOString(),
      runtimeVersion: `${version}-${platform}`,
      launchAsset: await describe(bundle, '.bundle'),
      assets: await Promise.all(assets.map(({ path, ext }) => describe(path, `.${ext}`))),
      metadata: {},
      extra: {},
    })
    const signature = sign('sha256', Buffer.from(description), key).toString('base64')
    const signed = JSON.stringify({ id, description, signature })
    await writeFile(join(folder, `${platform}.json`), signed)
  }
}

/** For an installed version such as "1.4.2-android"; nothing when phones with it have the newest code. */
export async function findSignedCode(dataFolder: string, installed: string) {
  const [, version, platform] = /^(\d+(?:\.\d+)*)-(android|ios)$/.exec(installed) ?? []
  if (!version) return undefined
  const file = join(dataFolder, CODE_FOLDER, version, `${platform}.json`)
  return existsSync(file) ? signedSchema.parse(await readJson(file)) : undefined
}

async function readJson(file: string): Promise<unknown> {
  return JSON.parse(await readFile(file, 'utf8'))
}
