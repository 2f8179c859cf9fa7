import { spokenHint } from '../containers/spokenHint'

/** For a grey button that still answers a press. */
export const blockedHint = spokenHint('当前不可新建，点击查看原因')
