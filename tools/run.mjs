// `node tools/run.mjs NAME …` installs the packages if need be and runs tools/NAME.ts.
// Plain JavaScript on Node alone, since it starts before there are any packages.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  stop(`Corvane needs Node 20.19 or newer, this is ${process.versions.node}.`)
}

process.chdir(join(import.meta.dirname, '..'))
if (!arePackagesInstalled()) {
  console.log('Installing packages (npm ci), which takes a minute or two …')
  const { status } = spawnSync('npm ci --include=dev', { shell: true, stdio: 'inherit' })
  if (status !== 0) stop('The packages could not be installed: npm says why above.')
}

// Told to end, npm ends its shell alone, and a server would go on without anybody knowing.
const shell = process.ppid
if (process.env.npm_lifecycle_event) {
  setInterval(() => process.ppid === shell || process.kill(process.pid, 'SIGTERM'), 1_000).unref()
}

const [name] = process.argv.splice(2, 1)
await import('tsx')
await import(`./${name}.ts`)

function arePackagesInstalled() {
  try {
    // npm writes the second file when an installation has succeeded.
    const wanted = readPackages('package-lock.json')
    const installed = readPackages('node_modules/.package-lock.json')
    // Compiled for one version of Node, it refuses to open under another.
    const Sqlite = createRequire(import.meta.url)('better-sqlite3')
    new Sqlite(':memory:').close()
    return Object.entries(wanted).every(
      ([path, { version, optional }]) =>
        path === '' ||
        (installed[path] ? installed[path].version === version && existsSync(path) : optional),
    )
  } catch {
    return false
  }
}

function readPackages(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages
}

function stop(reason) {
  console.error(reason)
  process.exit(1)
}
