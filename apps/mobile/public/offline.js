/** Runs beside the page and keeps the application in the browser, so that the shop opens without a network. */

const STORE = 'corvane-application'
/** What reads slips and hang tags. It is large, so it is kept only once somebody has needed it. */
const READER_STORE = 'corvane-reader'
const PATIENCE = 3_000

/** Each file names the others that it may load later. */
const FILE_ADDRESSES = /"(\/(?:_expo|assets)\/[^"\\]+)"/g

addEventListener('install', (event) => {
  skipWaiting()
  event.waitUntil(fetch('/').then(keepApplication))
})

addEventListener('activate', (event) => event.waitUntil(clients.claim()))

addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  if (event.request.method !== 'GET' || origin !== location.origin) return
  if (pathname === '/') event.respondWith(openPage(event))
  if (/^\/(_expo|assets)\//.test(pathname)) event.respondWith(openFile(event.request))
  if (pathname.startsWith('/api/ocr/reader/')) event.respondWith(openReader(event))
})

/** The server's page while it answers: it may have a newer application. */
async function openPage(event) {
  const kept = await caches.match('/')
  try {
    const signal = kept && AbortSignal.timeout(PATIENCE)
    const page = await fetch('/', { signal })
    if (!page.ok) throw new Error(`The page was answered with ${page.status}`)
    event.waitUntil(keepApplication(page.clone()))
    return page
  } catch (error) {
    if (kept) return kept
    throw error
  }
}

/** The content of a file never changes under its name. */
async function openFile(request) {
  return (await caches.match(request)) ?? fetch(request)
}

async function openReader(event) {
  const store = await caches.open(READER_STORE)
  try {
    const file = await fetch(event.request)
    if (file.ok) event.waitUntil(store.put(event.request, file.clone()))
    return file
  } catch (error) {
    const kept = await store.match(event.request)
    if (kept) return kept
    throw error
  }
}

/** The page is kept last: an interrupted download leaves the application before it whole. */
async function keepApplication(page) {
  const store = await caches.open(STORE)
  const text = await page.clone().text()
  const kept = await store.match('/')
  if (!page.ok || (kept && (await kept.text()) === text)) return
  const files = new Set()
  const unread = [text]
  while (unread.length > 0) {
    for (const [, address] of unread.pop().matchAll(FILE_ADDRESSES)) {
      if (files.has(address)) continue
      files.add(address)
      const file = await keepFile(store, address)
      if (address.endsWith('.js')) unread.push(await file.text())
    }
  }
  await store.put('/', page)
  for (const { url } of await store.keys()) {
    const { pathname } = new URL(url)
    if (pathname !== '/' && !files.has(pathname)) await store.delete(url)
  }
}

async function keepFile(store, address) {
  const kept = await store.match(address)
  if (kept) return kept
  const file = await fetch(address)
  if (!file.ok) throw new Error(`${address} was answered with ${file.status}`)
  await store.put(address, file.clone())
  return file
}
