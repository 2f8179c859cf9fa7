/** Buttons and fields, called by the name that the screen shows. */

import type { ScreenAgentOperable, ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { FIGURE, ON_CREDIT, readNumber, UNIT } from '../spokenNumbers'
import type { Answer } from './answer'

const SAVE_REF = 'footer/save'

/** A new product is saved onto its document; documents themselves are the user's to save. */
export function save(text: string, { operables }: ScreenAgentPageSnapshot): Answer | undefined {
  if (!/^(?:保存|提交|确认|开单|结账|收款(?!\D?[\d一二两三四五六七八九]))/.test(text))
    return undefined
  return operables.some(({ targetRef }) => targetRef === SAVE_REF)
    ? { step: { op: 'tap', targetRef: SAVE_REF } }
    : { question: '请您自己点保存' }
}

const WRITTEN = /^(.+?)(?:写上?|填|改成|改为|设为)(.+)$/
const UNIT_BEHIND = new RegExp(`(?:块钱?|元|${UNIT})$`)
/** "少十块"; "减三" may be about pieces. */
const LESS = new RegExp(`^[少减](?=${FIGURE}(?:块钱?|元)$)`)
/** "客户付了五百" */
const PAID = new RegExp(`^(?:客户|顾客)?[先已]?付了?(?=${FIGURE}(?:块钱?|元)?$)`)
/** "抹零五块" is 5 off, not 05. */
const FIGURE_ALONE = new RegExp(`^(.+?)((?!零[^.])${FIGURE}(?:块钱?|元)?)$`)

/** "备注有瑕疵", "日期昨天": what the document itself says needs no verb. */
export function setNote(said: string, { operables }: ScreenAgentPageSnapshot): Answer | undefined {
  const text = said.replace(/^(?:写上?|加上?)个?(?=备注)/, '')
  for (const { targetRef, type, label, aliases = [], value: known } of operables) {
    const name = [label, ...aliases].find((each) => text.startsWith(each))
    const written = name && text.slice(name.length).replace(/^[:：\s]+/, '')
    const isText = type === 'input' && typeof known === 'string'
    if (written && isText && /^(?:document|search)\//.test(targetRef)) {
      const value = /^(?:清空|清除|删掉|去掉|不要)了?$/.test(written) ? '' : written
      return { step: { op: 'setValue', targetRef, value } }
    }
  }
  return undefined
}

/** "备注写加急", "实付五百" */
export function setField(text: string, { operables }: ScreenAgentPageSnapshot): Answer | undefined {
  const paid = operables.find(({ targetRef }) => targetRef.endsWith('/paidAmount'))
  if (paid && ON_CREDIT.test(text)) {
    return { step: { op: 'setValue', targetRef: paid.targetRef, value: 0 } }
  }
  const written = WRITTEN.exec(text)
  const meant = text.replace(LESS, '便宜').replace(PAID, '先付')
  const [, name = '', value = ''] = written ?? FIGURE_ALONE.exec(meant) ?? []
  const field = findControl(name, 'input', operables)
  if (!field || (!written && 'value' in field && typeof field.value === 'string')) return undefined
  return 'question' in field
    ? field
    : { step: { op: 'setValue', targetRef: field.targetRef, value: readValue(value, field) } }
}

/** "实收改成一百块": fields of figures take no words. */
function readValue(said: string, { value }: ScreenAgentOperable): string | number {
  if (typeof value === 'string') return said
  return readNumber(said.replace(UNIT_BEHIND, '')) ?? said
}

const PRESSING =
  /^(?:(?:付款|支付|收款)方式)?(?:打开|点一?下?|切换到|换到|改成|换成|是|付|用|选择?)?/

export function tapControl(
  text: string,
  { operables }: ScreenAgentPageSnapshot,
): Answer | undefined {
  const button =
    findControl(text, 'button', operables) ??
    findControl(text.replace(PRESSING, ''), 'button', operables)
  if (!button) return undefined
  return 'question' in button ? button : { step: { op: 'tap', targetRef: button.targetRef } }
}

function findControl(
  name: string,
  type: ScreenAgentOperable['type'],
  operables: readonly ScreenAgentOperable[],
): ScreenAgentOperable | { readonly question: string } | undefined {
  const wanted = name.replace(/\s+/g, '')
  if (!wanted) return undefined
  const [control, another] = operables.filter(
    ({ type: own, label, aliases = [], enabled }) =>
      own === type &&
      enabled !== false &&
      [label, ...aliases].some((known) => known.replace(/\s+/g, '') === wanted),
  )
  return another ? { question: `有多个“${name}”，请说明是哪一个` } : control
}
