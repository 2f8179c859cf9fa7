const path = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// SQLite comes to the browser as WebAssembly.
config.resolver.assetExts.push('wasm')

// A build for the benchmarks starts another file in place of the application.
const otherEntry = process.env.CORVANE_ENTRY
if (otherEntry) {
  config.resolver.resolveRequest = (context, name, platform) =>
    name === './src/app/App'
      ? context.resolveRequest(context, path.resolve(__dirname, otherEntry), platform)
      : context.resolveRequest(context, name, platform)
}

// A page of the dev server asks the companion server through it.
config.server.enhanceMiddleware = require('./serverProxy')

module.exports = config
