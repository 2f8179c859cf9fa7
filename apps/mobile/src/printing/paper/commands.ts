/** A receipt, step by step, as printers print it and pictures show it. */

export type PrintAlign = 'left' | 'center' | 'right'

export interface PrintCell {
  readonly text: string
  /** Its share of the row. */
  readonly flex: number
  readonly align?: PrintAlign | undefined
  /** Goes on below rather than become smaller. */
  readonly preferWrap?: boolean | undefined
}

export interface TextCommand {
  readonly type: 'text'
  /** With its own line breaks. */
  readonly content: string
  readonly align?: PrintAlign | undefined
  readonly bold?: boolean | undefined
  /** Times the usual size: 1 or 2. */
  readonly width?: number | undefined
  readonly height?: number | undefined
}

export interface TableRowCommand {
  readonly type: 'table-row'
  readonly cells: readonly PrintCell[]
  readonly variant: 'spaced' | 'bordered'
  readonly bold?: boolean | undefined
}

export interface QrCodeRowCommand {
  readonly type: 'qrcode-row'
  readonly left: string
  readonly right: string
  readonly leftLabel?: string | undefined
  readonly rightLabel?: string | undefined
  readonly size?: number | undefined
}

export type PrintCommand =
  | TextCommand
  | TableRowCommand
  | QrCodeRowCommand
  /** "-" unless given; "=" stands between documents. */
  | { readonly type: 'line'; readonly char?: string | undefined }
  | { readonly type: 'feed'; readonly lines?: number | undefined }
  | { readonly type: 'cut' }
  | { readonly type: 'qrcode'; readonly data: string; readonly size?: number | undefined }
  /** For the printer as it is. */
  | { readonly type: 'raw'; readonly bytes: readonly number[] }
