import type { BoxLayoutReport } from './boxWidth'

/** Layout events round to whole pixels here, and half a pixel too little cuts a text's last digit. */
export function boxWidth({ nativeEvent }: BoxLayoutReport): number {
  const { target, layout } = nativeEvent
  const exact = target instanceof Element ? Number.parseFloat(getComputedStyle(target).width) : 0
  return exact || layout.width
}
