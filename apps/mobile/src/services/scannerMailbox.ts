import { showToast } from './toastStore'

/** False where it can't take it now. */
type TakeCode = (code: string) => boolean

/** That of the product search in front. */
let takeCode: TakeCode | undefined

/** For codes that no field takes. The answer ends it. */
export function takeStrayCodes(take: TakeCode): () => void {
  takeCode = take
  return () => {
    if (takeCode === take) takeCode = undefined
  }
}

/** Of a scanner that typed into the wrong field, or into none: it means goods. */
export function handOnStrayCode(code: string): void {
  if (!takeCode?.(code)) showToast(`条码 ${code} 没有读入，加商品请先点搜索框再扫`)
}
