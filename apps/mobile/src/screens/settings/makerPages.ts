/** The maker's public pages. On which site they stand is a setting of the build. */

const SITE = (process.env.EXPO_PUBLIC_OFFICIAL_SITE ?? '').replace(/\/+$/, '')

export const OFFICIAL_PRIVACY_POLICY_URL = `${SITE}/privacy/`
export const OFFICIAL_USER_AGREEMENT_URL = `${SITE}/user-agreement/`
export const OFFICIAL_SUPPORT_URL = `${SITE}/support/`

const PAGES = [
  { label: '帮助中心', icon: 'Help', url: OFFICIAL_SUPPORT_URL },
  { label: '隐私政策', icon: 'Shield', url: OFFICIAL_PRIVACY_POLICY_URL },
  { label: '用户协议', icon: 'SalesOrder', url: OFFICIAL_USER_AGREEMENT_URL },
] as const

/** None in a build that names no site. */
export function listMakerPages(): readonly (typeof PAGES)[number][] {
  return SITE.startsWith('https://') ? PAGES : []
}
