/** Runs beside the page and keeps the application in the browser, so that the shop opens without a network. */

const STORE = 'corvane-application'
/** What reads slips and hang tags. It is large, so it is kept only once somebody has needed it. */
const READER_STORE = 'corvane-reader'
const PATIENCE = 3_000

/** The first code that our page loads. A host's maintenance page or a hotel's sign-in page has none of it. */
const OWN_CODE = ' src="/_expo/'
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

/**
 * The server's page while it answers: it may have a newer application. That one opens only once all of it is here, since
 * the one before can't read the data that it has opened, and without a network the shop would be closed.
 */
async function openPage(event) {
  const kept = await caches.match('/')
  const served = fetch('/')
  const keeping = served.then((page) => keepApplication(page.clone()))
  event.waitUntil(keeping)
  if (!kept) return served
  const isWhole = keeping.then(
    () => true,
    () => false,
  )
  const isTooLate = new Promise((resolve) => setTimeout(resolve, PATIENCE))
  return (await Promise.race([isWhole, isTooLate])) ? served : kept
}

/** The content of a file never changes under its name. */
async function openFile(request) {
  return (await caches.match(request)) ?? fetch(request)
}

async function openReader(event) {
  const store = await caches.open(READER_STORE)
  try {
    const file = await fetchFile(event.request)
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
  if (!page.ok) throw new Error(`The page was answered with ${page.status}`)
  const store = await caches.open(STORE)
  const text = await page.clone().text()
  if (!text.includes(OWN_CODE)) throw new Error('The page is somebody else’s')
  const textBefore = await (await store.match('/'))?.text()
  if (text === textBefore) return
  const files = await listFiles(text, (address) => keepFile(store, address))
  await store.put('/', page)
  // The application before may still be at work, and load its other screens later.
  const filesBefore = await listFiles(textBefore ?? '', (address) => store.match(address))
  for (const { url } of await store.keys()) {
    const { pathname } = new URL(url)
    const isUsed = pathname === '/' || files.has(pathname) || filesBefore.has(pathname)
    if (!isUsed) await store.delete(url)
  }
}

/** All that the page may load, now or later. */
async function listFiles(page, read) {
  const files = new Set()
  const unread = [page]
  while (unread.length > 0) {
    for (const [, address] of unread.pop().matchAll(FILE_ADDRESSES)) {
      if (files.has(address)) continue
      files.add(address)
      const file = await read(address)
      if (file && address.endsWith('.js')) unread.push(await file.text())
    }
  }
  return files
}

async function keepFile(store, address) {
  const kept = await store.match(address)
  if (kept) return kept
  const file = await fetchFile(address)
  if (!file.ok) throw new Error(`${address} was answered with ${file.status}`)
  await store.put(address, file.clone())
  return file
}

/** Who answers in the server's place sends a page, whatever was asked for. */
async function fetchFile(request) {
  const file = await fetch(request)
  const isPage = file.headers.get('content-type')?.startsWith('text/html')
  if (isPage) throw new Error(`${file.url} was answered with a page`)
  return file
}
