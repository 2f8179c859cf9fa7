/*
 * Builds the wording for a forced and a suggested upgrade. A text that comes with the policy wins;
 * otherwise a sentence is made from the installed version.
 */
import type { AppVersionPolicy } from '@corvane/shared/records'

export function getForceUpgradeCopy(
  policy: AppVersionPolicy | undefined,
  installedVersion: string,
): { readonly title: string; readonly description: string } {
  const description = `${installedVersionText(installedVersion)} 已停止支持，请升级至最新版本后继续使用。`
  return { title: '需要升级应用', description: policy?.message || description }
}

export function getSuggestedUpgradeAlertMessage(
  { suggestedMessage, recommendedVersion }: AppVersionPolicy,
  installedVersion: string,
): string {
  if (suggestedMessage) return suggestedMessage
  // An installed 2.3.0 and a recommended 2.5.0 give 当前版本 v2.3.0，建议升级到 v2.5.0 以获得更好体验。
  const advice = recommendedVersion ? `建议升级到 v${recommendedVersion} 以` : '建议升级以'
  return `${installedVersionText(installedVersion)}，${advice}获得更好体验。`
}

export function installedVersionText(installedVersion: string): string {
  return `当前版本 v${installedVersion}`
}
