import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import type { Benchmarks } from '../apps/mobile/benchmarks'
import type { DatabasePlace } from '../apps/server/src/database/openDatabase'
import { startServer } from '../apps/server/src/server'
import { bundle } from './bundles'
import { browserLaunchOptions, ensureBrowser } from './findBrowser'

/** Runs a benchmark of the application in a browser, on the exported build. */
export function measureInBrowser<Answer>(
  run: (benchmarks: Benchmarks) => Promise<Answer>,
): Promise<Answer> {
  return measureInPages(async (openPage) => {
    const page = await openPage()
    const benchmarks = await page.evaluateHandle(() => globalThis.corvaneBenchmarks)
    return benchmarks.evaluate(run)
  })
}

/**
 * The same for a benchmark that closes pages and opens others; they share the files of one user. `fillServer`
 * may put something into the server's database before it starts.
 */
export async function measureInPages<Answer>(
  run: (openPage: () => Promise<Page>) => Promise<Answer>,
  fillServer: (place: DatabasePlace) => Promise<void> = async () => {},
): Promise<Answer> {
  await ensureBrowser()
  const webRoot = await bundle({ platform: 'web', entry: 'benchmarks.ts' })
  const folder = await mkdtemp(join(tmpdir(), 'corvane-bench-'))
  const dataFolder = join(folder, 'server')
  await fillServer({ dataFolder })
  const server = await startServer({ host: '127.0.0.1', port: 0, webRoot, dataFolder })
  // A profile on the disk, as users have: the files of a private window are many times slower.
  const browser = await chromium.launchPersistentContext(
    join(folder, 'profile'),
    browserLaunchOptions(),
  )
  try {
    return await run(async () => {
      const page = await browser.newPage()
      await page.goto(server.url)
      return page
    })
  } finally {
    await browser.close()
    await server.close()
    await rm(folder, { recursive: true })
  }
}
