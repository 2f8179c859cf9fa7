/** What stands above and below the content of every receipt. */

import { formatPartnerDisplayName } from '@corvane/shared/records'
import type { PrintCommand, TextCommand } from '../paper/commands'
import { type PrintTemplateType, TEMPLATE_TYPE_NAMES } from '../paper/templates'
import { centerText, formatMoney, formatPrintedTime } from '../paper/texts'
import type { PrintContext, ReceiptLayout } from './layout'

export interface FramedDocument {
  readonly billNo: string
  readonly billDate: Date
  readonly isVoided?: boolean | undefined
  readonly remark?: string | undefined
  /** Whom it is about, and what they are to the shop. */
  readonly partner?: FramedPartner | undefined
}

interface FramedPartner {
  readonly role: '客户' | '供应商'
  readonly name: string
  readonly phone?: string | undefined
  readonly isDeleted: boolean
}

/**
 * The body comes ready made from the formatter. Head and foot read the same document, so number,
 * date, partner and remark needn't be passed separately.
 */
export function frameReceipt(
  type: PrintTemplateType,
  context: PrintContext,
  layout: ReceiptLayout,
  document: FramedDocument,
  body: readonly PrintCommand[],
): readonly PrintCommand[] {
  return [
    ...buildHead(type, context, layout, document),
    ...body,
    ...buildFoot(type, context, layout, document),
  ]
}

/** A figure with its name: the name at the left edge, the figure at the right one. */
export function figureRow(label: string, value: string, bold = false): PrintCommand {
  // The right alignment makes renderTableRowLines treat the value as a figure: it takes columns
  // from the label before it is broken, and goes below the label if both don't fit on one line. On
  // 32 columns one is the gap, and the other 31 are first shared as 16 and 15.
  const cells = [
    { text: label, flex: 1 },
    { text: value, flex: 1, align: 'right' },
  ] as const
  return { type: 'table-row', variant: 'spaced', bold, cells }
}

/** None for an amount that isn't known. */
export function amountRow(
  label: string,
  amount: number | undefined,
  bold?: boolean,
): readonly PrintCommand[] {
  // Only undefined leaves the row out; an amount of 0 is printed. A caller that wants no row for
  // zero has to pass undefined.
  return amount === undefined ? [] : [figureRow(label, formatMoney(amount), bold)]
}

function buildHead(
  type: PrintTemplateType,
  { shopName, operatorName }: PrintContext,
  { content: { header } }: ReceiptLayout,
  { billNo, billDate, isVoided, partner }: FramedDocument,
): readonly PrintCommand[] {
  // Either switch shows the operator, and with both on there is still one line.
  const showsOperator = header.showOperator || header.showSalesperson
  // Conditions are written as "wanted && text": textLine makes no command of false, undefined or
  // an empty string, so a part that is off leaves no blank line behind.
  return [
    ...textLine(header.showShopName && shopName, {
      align: 'center',
      bold: true,
      width: 2,
      height: 2,
    }),
    ...(header.customLines ?? []).flatMap((line) => textLine(line, CENTERED)),
    ...textLine(TEMPLATE_TYPE_NAMES[type], { ...CENTERED, bold: true }),
    ...textLine(isVoided && '【已作废】', { ...CENTERED, bold: true }),
    { type: 'feed', lines: 1 },
    ...textLine(`单号：${billNo}`),
    ...textLine(`日期：${formatPrintedTime(billDate)}`),
    ...(header.showCustomerInfo && partner ? describePartner(partner) : []),
    ...textLine(showsOperator && operatorName && `经手人：${operatorName}`),
  ]
}

function describePartner({ role, name, phone, isDeleted }: FramedPartner): readonly PrintCommand[] {
  // The role is printed as the label of the name, and a partner without a phone gets one line
  // instead of two.
  return [
    ...textLine(`${role}：${formatPartnerDisplayName(name, isDeleted)}`),
    ...textLine(phone && `电话：${phone}`),
  ]
}

function buildFoot(
  type: PrintTemplateType,
  { printerName, printTime, shopPhone, shopAddress, settings }: PrintContext,
  layout: ReceiptLayout,
  { remark }: FramedDocument,
): readonly PrintCommand[] {
  const { footer } = layout.content
  // The cut must stay last, after the feed that moves the final text on. summarizeEscP2Layout
  // counts these three lines to the page that the cut ends.
  return [
    { type: 'feed', lines: 1 },
    ...textLine(remark && `备注：${remark}`),
    ...(footer.customLines ?? []).flatMap((line) => textLine(line, CENTERED)),
    ...(GOES_TO_CUSTOMERS.has(type) ? buildContacts(settings, layout) : []),
    ...textLine(footer.showCompanyInfo && shopPhone && `电话：${shopPhone}`),
    ...textLine(footer.showCompanyInfo && shopAddress && `地址：${shopAddress}`),
    ...textLine(footer.showGreeting && GREETING_OF[type], CENTERED),
    ...textLine(footer.showSignatureLine && '签名：________________'),
    ...textLine(footer.showPrintTime && `打印时间：${formatPrintedTime(printTime)}`),
    ...textLine(footer.showPrinter && `打印人：${printerName}`),
    { type: 'feed', lines: 3 },
    { type: 'cut' },
  ]
}

/**
 * Has to stand above GREETING_OF, which reads it while the module loads. A type without an entry
 * there gets no greeting even if the template asks for one.
 */
const GREETING = '谢谢惠顾，欢迎再次光临'

/** Suppliers and stocktakers aren't thanked for their custom. */
const GREETING_OF: Partial<Readonly<Record<PrintTemplateType, string>>> = {
  sales_orders: GREETING,
  sales_exchanges: GREETING,
  receipts: GREETING,
}

/** Other slips stay in the shop, or say only that money was received. */
const GOES_TO_CUSTOMERS: ReadonlySet<PrintTemplateType> = new Set([
  'sales_orders',
  'sales_exchanges',
])

/** Dot-matrix printers have no codes. */
function buildContacts(
  settings: PrintContext['settings'],
  { hasGrid, lineWidth }: ReceiptLayout,
): readonly PrintCommand[] {
  // The contact text is printed on any medium; the codes are dropped where the layout has a grid,
  // which is the case for 'print-dm'.
  return [
    ...textLine(settings.salesReceiptFooterContact, CENTERED),
    ...(hasGrid ? [] : buildQrCodes(settings, lineWidth)),
  ]
}

/**
 * These labels go out as text lines above the codes, and for a pair also inside the qrcode-row
 * command.
 */
const WECHAT_LABEL = '加微信'
const PAYMENT_LABEL = '扫码付款'

function buildQrCodes(
  { wechatQrPayload: left, paymentQrPayload: right }: PrintContext['settings'],
  lineWidth: number,
): readonly PrintCommand[] {
  // Each label is centred in its half of the line, just as encodeQrRasterRow centres each code in
  // its half of the paper. On 32 columns that is 16 for each. Centring the joined text instead
  // would move the labels off their codes.
  if (left && right) {
    // Each label in the middle above its code.
    const labels = [WECHAT_LABEL, PAYMENT_LABEL].map((label) => centerText(label, lineWidth / 2))
    return [
      ...textLine(labels.join('').trimEnd()),
      { type: 'qrcode-row', left, right, leftLabel: WECHAT_LABEL, rightLabel: PAYMENT_LABEL },
    ]
  }
  // An empty payload counts as missing, so this uses || and not ??. The label below is chosen by
  // the same test on left and so belongs to the code that is printed.
  const data = left || right
  if (!data) return []
  return [...textLine(left ? WECHAT_LABEL : PAYMENT_LABEL, CENTERED), { type: 'qrcode', data }]
}

/**
 * Spread into a new object where a line is also bold, so the shared one stays as it is.
 */
const CENTERED = { align: 'center' } as const

/** None for a text that is empty or not wanted. */
function textLine(
  text: string | false | undefined,
  look: Omit<TextCommand, 'type' | 'content'> = {},
): readonly PrintCommand[] {
  // The newline is what ends the line: countLines counts it, and a text without one would run on
  // into the next. The type of look leaves out type and content, so spreading it last can't
  // replace them.
  return text ? [{ type: 'text', content: `${text}\n`, ...look }] : []
}
