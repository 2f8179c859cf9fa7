const { execFileSync } = require('node:child_process')
const { existsSync } = require('node:fs')
const { join } = require('node:path')
const { withDangerousMod } = require('expo/config-plugins')

/** Keys that phones trust can't be made anew, so they outlast the projects for Android and iOS. */
const KEYS = 'signing/code'

/** Phones fetch newer code from the server of their build, and run only what is signed with the key that was there. */
module.exports = function withNewerCode(config) {
  const { CORVANE_API_URL: server } = process.env
  // Only builds for phones name one.
  if (!server) return config
  config.updates = {
    url: `${server.replace(/\/+$/, '')}/hot-updater`,
    codeSigningCertificate: `${KEYS}/certificate.pem`,
    codeSigningMetadata: { alg: 'rsa-v1_5-sha256' },
  }
  for (const platform of ['android', 'ios']) {
    // Signed with the code: phones run none that is for another version or for the other system.
    config[platform].runtimeVersion = `${config.version}-${platform}`
    withDangerousMod(config, [platform, makeKeys])
  }
  return config
}

function makeKeys(config) {
  const folder = join(config.modRequest.projectRoot, KEYS)
  if (existsSync(join(folder, 'certificate.pem'))) return config
  execFileSync(process.execPath, [
    require.resolve('expo-updates/bin/cli'),
    'codesigning:generate',
    ...['--key-output-directory', folder],
    ...['--certificate-output-directory', folder],
    ...['--certificate-common-name', config.slug],
    ...['--certificate-validity-duration-years', '50'],
  ])
  return config
}
