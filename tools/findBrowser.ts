/*
 * Finds a browser for Playwright on this machine and installs one where there is none. The search
 * runs anew at each call, so browserLaunchOptions sees what ensureBrowser has just installed. On a
 * bare machine ensureBrowser must therefore finish before anything is launched.
 */
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium, type LaunchOptions } from '@playwright/test'
import { runProgram } from './runProgram'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'msedge']

const {
  PROGRAMFILES = '',
  'PROGRAMFILES(X86)': PROGRAMFILES_X86 = '',
  LOCALAPPDATA = '',
} = process.env

const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  join(PROGRAMFILES, 'Google/Chrome/Application/chrome.exe'),
  join(LOCALAPPDATA, 'Google/Chrome/Application/chrome.exe'),
  join(PROGRAMFILES_X86, 'Microsoft/Edge/Application/msedge.exe'),
]

/**
 * Windows has no getuid, so nobody counts as root there.
 */
const isRoot = process.getuid?.() === 0

export function browserLaunchOptions(): LaunchOptions {
  // Without a path the option is left out, and Playwright takes its own browser.
  const executablePath = findBrowser()
  // Chromium refuses to start as root with its sandbox.
  return { ...(executablePath && { executablePath }), chromiumSandbox: !isRoot }
}

function findBrowser(): string | undefined {
  const { CORVANE_BROWSER, PATH = '' } = process.env
  // A browser named by the user goes before all others and is taken without looking whether it
  // exists.
  if (CORVANE_BROWSER) return CORVANE_BROWSER
  const folders: readonly string[] = PATH.split(delimiter)
  // The order of the names counts before that of the folders: chromium in the last folder wins
  // over google-chrome in the first.
  const onPath = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)))
  // Playwright tells where its own browser would be even if it was never downloaded, hence the
  // look at the disk.
  return [...onPath, ...USUAL_PLACES, chromium.executablePath()].find(existsSync)
}

/** Gets a browser for a machine that has none, or whose browser has no Chinese letters. */
export async function ensureBrowser(): Promise<void> {
  // Where fc-list doesn't exist, stdout is null rather than '', and the fonts count as present.
  const fonts = spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout
  if (findBrowser() && fonts !== '') return
  console.log('Installing what the browser tests need …')
  if (isRoot && existsSync('/usr/bin/apt-get')) installDebianPackage()
  if (findBrowser()) return
  // With --with-deps, Playwright installs system packages too, which needs root.
  const options = isRoot ? ['--no-shell', '--with-deps'] : ['--no-shell']
  await runProgram('playwright', ['install', 'chromium', ...options]).catch(() => {
    throw new Error(
      'No browser could be installed: install Chromium or Chrome, or name the path of one in CORVANE_BROWSER.',
    )
  })
}

function installDebianPackage(): void {
  // The application speaks Chinese, and a bare Debian has no font for it.
  const install = 'apt-get install --yes --no-install-recommends chromium fonts-noto-cjk'
  // A failure isn't thrown here: ensureBrowser looks for a browser again and otherwise turns to
  // Playwright's.
  spawnSync(`apt-get update && ${install}`, {
    shell: true,
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
}
