const { mkdir, writeFile } = require('node:fs/promises')
const { join } = require('node:path')
const { withDangerousMod, withInfoPlist } = require('expo/config-plugins')

/**
 * Gives the native hosts what `modules/runtime-config` tells the application. CORVANE_API_URL names the
 * server that the built application belongs to; CORVANE_ENV=production makes it a build for shops.
 */
module.exports = function withRuntimeConfig(config, options = {}) {
  // A file, since Android reads values of the manifest that look like numbers as numbers.
  const withAndroid = withDangerousMod(withBuildNumber(config), [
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

/** Stores take a new package only if this has grown. 1.4.2 is 10402, as in browsers. */
function withBuildNumber(config) {
  const [major, minor = 0, patch = 0] = config.version.split('.').map(Number)
  const number = major * 10_000 + minor * 100 + patch
  const android = { ...config.android, versionCode: number }
  return { ...config, android, ios: { ...config.ios, buildNumber: String(number) } }
}

function readValues(options) {
  const { env } = process
  if (!env.CORVANE_API_URL) throw new Error('CORVANE_API_URL must name the server of this build')
  return {
    requestTimeoutMs: 30_000,
    ...options,
    environment: env.CORVANE_ENV || 'development',
    apiBaseUrl: env.CORVANE_API_URL,
    iosAppStoreId: env.CORVANE_IOS_APP_STORE_ID ?? '',
    customerServiceKfUrl: env.CORVANE_CUSTOMER_SERVICE_URL ?? '',
  }
}
