const { withAppDelegate, withMainActivity } = require('expo/config-plugins')

/** The native hosts start the root that the entry registers under this name. */
const REGISTRY_NAME = 'Corvane'

function replaceOnce(file, template, replacement) {
  if (!file.contents.includes(template)) throw new Error(`${file.path} no longer has ${template}`)
  file.contents = file.contents.replace(template, replacement)
}

module.exports = function withRegistryName(config) {
  const withAndroid = withMainActivity(config, (android) => {
    replaceOnce(
      android.modResults,
      'getMainComponentName(): String = "main"',
      `getMainComponentName(): String = "${REGISTRY_NAME}"`,
    )
    return android
  })
  return withAppDelegate(withAndroid, (ios) => {
    replaceOnce(ios.modResults, 'withModuleName: "main"', `withModuleName: "${REGISTRY_NAME}"`)
    return ios
  })
}
