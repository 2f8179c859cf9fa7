import { bundle } from './bundles'
import { ensureBrowser } from './findBrowser'

/** Playwright calls it once, before the workers that share what it prepares. */
export default async function prepareBrowserTests(): Promise<void> {
  await ensureBrowser()
  process.env.CORVANE_WEB_ROOT = await bundle({ platform: 'web' })
}
