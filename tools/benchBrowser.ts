import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import type { Benchmarks } from '../apps/mobile/benchmarks'
import type { DatabasePlace } from '../apps/server/src/database/openDatabase'
import { startServer } from '../apps/server/src/server'
import { readSettings } from '../apps/server/src/settings'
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
export function measureInPages<Answer>(
  run: MeasurePages<Answer>,
  fillServer?: FillServer,
): Promise<Answer> {
  return openBrowser({ entry: 'benchmarks.ts', fillServer }, run)
}

/** Measures the application itself, as users open it. */
export function measureApplication<Answer>(
  run: MeasurePages<Answer>,
  fillServer?: FillServer,
): Promise<Answer> {
  return openBrowser({ entry: '', fillServer }, run)
}

type MeasurePages<Answer> = (openPage: () => Promise<Page>) => Promise<Answer>
type FillServer = (place: DatabasePlace) => Promise<void>

interface Preparation {
  readonly entry: string
  readonly fillServer?: FillServer | undefined
}

async function openBrowser<Answer>(
  { entry, fillServer }: Preparation,
  run: MeasurePages<Answer>,
): Promise<Answer> {
  await ensureBrowser()
  const webRoot = await bundle({ platform: 'web', entry })
  const folder = await mkdtemp(join(tmpdir(), 'corvane-bench-'))
  const dataFolder = join(folder, 'server')
  await fillServer?.({ dataFolder })
  const server = await startServer({ ...readSettings({}), port: 0, webRoot, dataFolder })
  // A profile on the disk, as users have: the files of a private window are many times slower.
  const browser = await chromium.launchPersistentContext(join(folder, 'profile'), {
    ...browserLaunchOptions(),
    baseURL: server.url,
    hasTouch: true,
  })
  try {
    return await run(async () => {
      const page = await browser.newPage()
      // Functions that run in the page bear their names in a way that only their compiler knows.
      await page.addInitScript({ content: 'globalThis.__name = (named) => named' })
      await page.goto('/')
      return page
    })
  } finally {
    await browser.close()
    await server.close()
    await rm(folder, { recursive: true })
  }
}
