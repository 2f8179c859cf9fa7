const { mkdir, writeFile } = require('node:fs/promises')
const { join } = require('node:path')
const { withDangerousMod, withInfoPlist } = require('expo/config-plugins')

/**
 * Gives the native hosts what `modules/runtime-config` tells the application. CORVANE_API_URL names the
 * server that the built application belongs to; CORVANE_ENV=production makes it a build for shops.
 */
module.exports = function withRuntimeConfig(config, options = {}) {
  // A file, since Android reads values of the manifest that look like numbers as numbers.
  const withAndroid = withDangerousMod(config, [
    'android',
    async (android) => {
      const assets = join(android.modRequest.platformProjectRoot, 'app/src/main/assets')
      await mkdir(assets, { recursive: true })
      await writeFile(join(assets, 'runtime-config.json'), JSON.stringify(readValues(options)))
      return android
    },
  ])
  return withInfoPlist(withAndroid, (ios) => {
    ios.modResults.RuntimeConfig = readValues(options)
    return ios
  })
}

function readValues(options) {
  const { CORVANE_API_URL: apiBaseUrl, CORVANE_ENV } = process.env
  if (!apiBaseUrl) throw new Error('CORVANE_API_URL must name the server of this build')
  return {
    requestTimeoutMs: 30_000,
    ...options,
    environment: CORVANE_ENV || 'development',
    apiBaseUrl,
  }
}
