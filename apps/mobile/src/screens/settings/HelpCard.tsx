/*
 * Lists the ways to get help: customer service chat, a set of linked pages and the export of the
 * run log, whose row also shows the installed version.
 */
import { openLink } from '../../platform/openLink'
import { getInstalledAppVersion } from '../../services/config/runtimeConfig'
import { attempt } from '../../services/errors/attempt'
import { shareAppLogs } from '../../services/runLog/shareAppLogs'
import { openCustomerServiceKfUrl } from '../../services/wechat/customerService'
import { readWeChatBuild } from '../../services/wechat/weChatApp'
import { listMakerPages } from './makerPages'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'

export function HelpCard() {
  // An empty address means no chat is configured for this build, so the row is left out instead of
  // failing when pressed.
  const hasChat = readWeChatBuild().customerServiceKfUrl !== ''
  return (
    <SettingsCard title="帮助">
      {hasChat && <SettingsLinkRow label="联系客服" icon="message-text" onPress={openChat} />}
      {listMakerPages().map(({ label, icon, url }) => (
        <SettingsLinkRow key={label} label={label} icon={icon} onPress={() => void openLink(url)} />
      ))}
      <SettingsLinkRow
        label="导出运行日志"
        icon="clipboard-text-outline"
        value={`版本 ${getInstalledAppVersion()}`}
        onPress={() => void shareAppLogs()}
      />
    </SettingsCard>
  )
}

/**
 * Goes through attempt because opening the chat can fail, with its own title for the message.
 */
function openChat(): void {
  void attempt('无法联系客服', openCustomerServiceKfUrl)
}
