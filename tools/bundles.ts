import { execFile, execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync } from 'node:fs'
import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { extname, join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { runProgram } from './runProgram'

const BUNDLES = resolve('.cache/bundles')
const KEPT_BUNDLES = 8
const INPUTS = [
  'shared',
  'apps/mobile',
  'package-lock.json',
  'tsconfig.base.json',
  'tools/bundles.ts',
]
const TESTS = [':!*.test.ts', ':!*.browser.ts', ':!*.bench.ts']
const HERMES: Readonly<Record<string, string>> = {
  'darwin-arm64': 'osx-bin/hermesc',
  'darwin-x64': 'osx-bin/hermesc',
  'linux-x64': 'linux64-bin/hermesc',
  'win32-x64': 'win64-bin/hermesc.exe',
}
const COMPRESSIBLE = ['.css', '.hbc', '.html', '.js', '.json', '.svg', '.ttf', '.wasm']
const SHARED_CODE = /<script src="([^"]+\/__common-[^"]+)" defer><\/script>/

interface BundleOptions {
  readonly platform: 'web' | 'android'
  /** A file of apps/mobile that starts in place of the application. */
  readonly entry?: string
}

/** Answers with the folder of the finished bundle; builds it only if its inputs have changed. */
export async function bundle(options: BundleOptions): Promise<string> {
  let folder = nameFolder(options)
  while (!existsSync(folder)) {
    await build(options, folder)
    folder = nameFolder(options)
  }
  const now = new Date()
  utimesSync(folder, now, now)
  return folder
}

function nameFolder({ platform, entry = '' }: BundleOptions): string {
  const listing = ['ls-files', '-coz', '--exclude-standard', '--', ...INPUTS, ...TESTS]
  const files = execFileSync('git', listing, { encoding: 'utf8' }).split('\0')
  const hash = createHash('sha256').update(`${entry}\0${process.env.EXPO_PUBLIC_OFFICIAL_SITE}`)
  for (const file of files) {
    if (existsSync(file)) hash.update(`\0${file}\0`).update(readFileSync(file))
  }
  return join(BUNDLES, `${platform}-${hash.digest('hex').slice(0, 16)}`)
}

async function build(options: BundleOptions, folder: string): Promise<void> {
  const { platform, entry = '' } = options
  console.log(`Building the application for ${platform} …`)
  const unfinished = `${folder}-${process.pid}`
  const args = ['export', '--platform', platform, '--output-dir', unfinished]
  // The phone made of software reads the code itself, and so does who looks for a fault there.
  if (platform === 'android') args.push('--no-bytecode', '--no-minify')
  await runProgram('expo', args, {
    cwd: 'apps/mobile',
    env: { CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CORVANE_ENTRY: entry },
  })
  if (platform === 'web') {
    await postponeSharedCode(unfinished)
    await compressFiles(unfinished)
  } else await compileAsPhonesDo(unfinished)
  // An input may have been edited meanwhile, or another process may have built the same.
  const isWanted = nameFolder(options) === folder && !existsSync(folder)
  if (isWanted) await rename(unfinished, folder)
  else await rm(unfinished, { recursive: true })
  removeUnusedBundles()
}

/** What only later screens share: the page names it, and the application loads it with the first of them. */
async function postponeSharedCode(folder: string): Promise<void> {
  const page = join(folder, 'index.html')
  const html = await readFile(page, 'utf8')
  const named = '<meta name="shared-code" content="$1">'
  await writeFile(page, html.replace(SHARED_CODE, named))
}

/** The server sends these neighbours in place of the files themselves. */
export async function compressFiles(folder: string): Promise<void> {
  const files = await readdir(folder, { recursive: true })
  const compressible = files.filter((file) => COMPRESSIBLE.includes(extname(file)))
  await Promise.all(compressible.map((file) => compress(join(folder, file))))
}

async function compress(file: string): Promise<void> {
  const content = await readFile(file)
  // The best quality saves another fiftieth, but takes twice as long.
  const params = { [constants.BROTLI_PARAM_QUALITY]: 10 }
  await writeFile(`${file}.br`, await promisify(brotliCompress)(content, { params }))
  await writeFile(`${file}.gz`, await promisify(gzip)(content))
}

/** Their engine doesn't know the whole language: what it refuses is no bundle. */
async function compileAsPhonesDo(folder: string): Promise<void> {
  const compiler = HERMES[`${process.platform}-${process.arch}`]
  if (!compiler) return console.log('Not compiled for phones: their compiler doesn’t run here')
  const compiled = join(folder, 'compiled')
  const args = ['-O0', '-w', '-emit-binary', '-out', compiled, findAndroidCode(folder)]
  await promisify(execFile)(join('node_modules/hermes-compiler/hermesc', compiler), args)
  await rm(compiled)
}

export function findAndroidCode(folder: string): string {
  const code = join(folder, '_expo/static/js/android')
  return join(code, ...readdirSync(code))
}

function removeUnusedBundles(): void {
  const lastUse = (folder: string) => statSync(folder, { throwIfNoEntry: false })?.mtimeMs ?? 0
  const folders = readdirSync(BUNDLES).map((name) => join(BUNDLES, name))
  const latestFirst = folders.sort((a, b) => lastUse(b) - lastUse(a))
  for (const unused of latestFirst.slice(KEPT_BUNDLES)) {
    rmSync(unused, { recursive: true, force: true })
  }
}
