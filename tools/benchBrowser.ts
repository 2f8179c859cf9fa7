import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import type { Benchmarks } from '../apps/mobile/benchmarks'
import { startServer } from '../apps/server/src/server'
import { bundle } from './bundles'
import { browserLaunchOptions, ensureBrowser } from './findBrowser'

/** Runs a benchmark of the application in a browser, on the exported build. */
export async function measureInBrowser<Answer>(
  run: (benchmarks: Benchmarks) => Promise<Answer>,
): Promise<Answer> {
  await ensureBrowser()
  const webRoot = await bundle({ platform: 'web', entry: 'benchmarks.ts' })
  const folder = await mkdtemp(join(tmpdir(), 'corvane-bench-'))
  const dataFolder = join(folder, 'server')
  const server = await startServer({ host: '127.0.0.1', port: 0, webRoot, dataFolder })
  // A profile on the disk, as users have: the files of a private window are many times slower.
  const browser = await chromium.launchPersistentContext(
    join(folder, 'profile'),
    browserLaunchOptions(),
  )
  try {
    const page = await browser.newPage()
    await page.goto(server.url)
    const benchmarks = await page.evaluateHandle(() => globalThis.corvaneBenchmarks)
    return await benchmarks.evaluate(run)
  } finally {
    await browser.close()
    await server.close()
    await rm(folder, { recursive: true })
  }
}
