/** Where each kind of device gets a newer version. */

export interface InstalledBuild {
  readonly platform: 'android' | 'ios'
  readonly applicationId: string
  readonly iosAppStoreId: string
  readonly apiBaseUrl: string
}

/** The phone makers' own stores; a phone has at most one of them. */
const MAKER_STORES = [
  'appmarket://details?id=',
  'honormarket://details?id=',
  'mimarket://details?id=',
  'vivomarket://details?id=',
  'oppomarket://details?packagename=',
]

export const MAKER_STORE_SCHEMES = MAKER_STORES.map((address) => address.replace(/:.*/, ''))

/** Where the shop's own server has the package, if it has one. */
export const ANDROID_PACKAGE_PATH = '/apk/app-prod-release.apk'

/** To be tried in this order until one opens; none when the build doesn't know its own id. */
export function listStoreLinks(build: InstalledBuild): readonly string[] {
  const { platform, applicationId, iosAppStoreId, apiBaseUrl } = build
  if (platform === 'ios') {
    return iosAppStoreId ? [`https://apps.apple.com/app/id${iosAppStoreId}`] : []
  }
  if (!applicationId) return []
  const id = encodeURIComponent(applicationId)
  return [...MAKER_STORES.map((address) => address + id), apiBaseUrl + ANDROID_PACKAGE_PATH]
}
