import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process'
import { resolve } from 'node:path'

/** Started by Node itself, they need no shell and no PATH on any system. */
const PROGRAMS = {
  biome: '@biomejs/biome/bin/biome',
  autolinking: 'expo-modules-autolinking/bin/expo-modules-autolinking.js',
  expo: 'expo/bin/cli',
  playwright: '@playwright/test/cli.js',
  tsc: 'typescript/bin/tsc',
  vitest: 'vitest/vitest.mjs',
}

type ProgramName = keyof typeof PROGRAMS

interface ProgramOptions {
  readonly cwd?: string
  readonly env?: Readonly<Record<string, string>>
}

/** Runs an installed program quietly. Answers with all that it printed, or throws it if it fails. */
export async function runProgram(
  name: ProgramName,
  args: readonly string[],
  { cwd = '.', env }: ProgramOptions = {},
): Promise<string> {
  const program = start(name, args, {
    cwd,
    env: { ...process.env, NO_COLOR: '1', ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  let output = ''
  for (const stream of [program.stdout, program.stderr]) {
    stream?.setEncoding('utf8').on('data', (text: string) => {
      output += text
    })
  }
  if ((await exitCode(program)) !== 0) throw new Error(`${output.trim()}\n${name} failed`)
  return output
}

/** Runs an installed program on this terminal; its exit code becomes ours. */
export async function showProgram(
  name: ProgramName,
  args: readonly string[],
  { cwd = '.', env }: ProgramOptions = {},
): Promise<void> {
  const program = start(name, args, { cwd, env: { ...process.env, ...env }, stdio: 'inherit' })
  process.exitCode = await exitCode(program)
}

function start(name: ProgramName, args: readonly string[], options: SpawnOptions): ChildProcess {
  const program = spawn(
    process.execPath,
    [resolve('node_modules', PROGRAMS[name]), ...args],
    options,
  )
  // It would go on without anybody knowing.
  const end = () => {
    program.kill()
    process.exit(1)
  }
  process.once('SIGTERM', end)
  program.on('close', () => process.off('SIGTERM', end))
  return program
}

/** A program that a signal ended has failed too. */
function exitCode(program: ChildProcess): Promise<number> {
  return new Promise((done) => program.on('close', (code) => done(code ?? 1)))
}
