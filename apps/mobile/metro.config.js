const { readdirSync, readFileSync } = require('node:fs')
const path = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// It is written into the code, which would otherwise come from the cache with the site of an earlier build.
config.cacheVersion = `site ${process.env.EXPO_PUBLIC_OFFICIAL_SITE}`

// SQLite comes to the browser as WebAssembly.
config.resolver.assetExts.push('wasm')

const sqliteForBrowsers = 'expo-sqlite/web/wa-sqlite'
const sqliteFolder = path.join(
  path.dirname(require.resolve('expo-sqlite/package.json')),
  'web/wa-sqlite',
)
const otherFiles = {
  // The library keeps these to itself.
  ...Object.fromEntries(
    ['AccessHandlePoolVFS.js', 'sqlite-api.js', 'wa-sqlite.js', 'wa-sqlite.wasm'].map((file) => [
      `${sqliteForBrowsers}/${file.replace('.js', '')}`,
      path.join(sqliteFolder, file),
    ]),
  ),
  // Zod brings its messages in fifty languages.
  '../locales/index.js': path.join(__dirname, 'src/platform/checkMessages.ts'),
  // One copy, whether it is imported or required.
  rxjs: require.resolve('rxjs'),
  'rxjs/operators': require.resolve('rxjs/operators'),
}
// A build for the benchmarks starts another file in place of the application.
const otherEntry = process.env.CORVANE_ENTRY
if (otherEntry) otherFiles['./src/app/App'] = path.resolve(__dirname, otherEntry)

// The pinyin dictionary comes with the signed-in application, by this file.
const dictionary = path.join(__dirname, 'src/platform/pinyin/dictionary.ts')
const laterPinyin = path.join(__dirname, 'src/platform/pinyin/laterPinyin.ts')

// babel.config.js asks for each name of shared/ by itself, and gets the file that defines it.
const definitions = new Map()
const shared = path.join(__dirname, '../../shared/src')
for (const room of readdirSync(shared)) {
  const list = readFileSync(path.join(shared, room, 'index.ts'), 'utf8')
  for (const [, part] of list.matchAll(/^export .+ from '(.+)'/gm)) {
    const file = path.join(shared, room, `${part}.ts`)
    const names = readFileSync(file, 'utf8').matchAll(/^export (?:async )?\w+ (\w+)/gm)
    for (const [, name] of names) definitions.set(`@corvane/shared/${room}#${name}`, file)
  }
}

config.resolver.resolveRequest = (context, name, platform) => {
  if (name.startsWith('@corvane/shared/')) {
    // While somebody edits them, only the lists know where a name stands.
    const file = context.dev ? undefined : definitions.get(name)
    return context.resolveRequest(context, file ?? name.split('#')[0], platform)
  }
  const isLater = name === 'pinyin-pro' && context.originModulePath !== dictionary
  const file = isLater ? laterPinyin : (otherFiles[name] ?? name)
  return context.resolveRequest(context, file, platform)
}

// Phones have all code in one file, and evaluate what they use of it. Browsers load it in pieces.
config.transformer.getTransformOptions = async (_entries, { platform }) => ({
  transform: platform === 'web' ? { experimentalImportSupport: true } : { inlineRequires: true },
})

// A page of the dev server asks the companion server through it.
config.server.enhanceMiddleware = require('./serverProxy')

module.exports = config
