import { readdirSync } from 'node:fs'
import { resolve } from 'node:path'

/** One measured figure beside the most that is wanted of it. */
export interface Measurement {
  readonly what: string
  readonly value: number
  readonly wanted: number
  /** How the value came about, for whoever looks for the cause of a bad one. */
  readonly details?: string
}

interface BenchFile {
  readonly measure: () => Promise<readonly Measurement[]>
}

const [name = ''] = process.argv.slice(2)
const files = ['shared', 'apps']
  .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => `${folder}/${file}`))
  .filter(
    (file) => file.endsWith('.bench.ts') && !file.includes('node_modules') && file.includes(name),
  )

// The libraries check less in production, as they do for the users.
process.env.NODE_ENV = 'production'
for (const file of files) {
  const { measure }: BenchFile = await import(resolve(file))
  console.log(`\n${file}`)
  for (const { what, value, wanted, details = '' } of await measure()) {
    const verdict = value <= wanted ? '✓' : '✗'
    console.log(`${verdict} ${what}: ${value.toFixed(1)}, wanted at most ${wanted}  ${details}`)
  }
}
