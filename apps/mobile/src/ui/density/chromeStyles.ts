/** The metrics of buttons and settlement cells, grouped as their components take them. */

import type { ContentDensity } from './density'
import { actionButtonLayoutMetrics, settlementLayoutMetrics, typeRoleStyle } from './tables'

export function settlementChromeStyles(density: ContentDensity) {
  const metrics = settlementLayoutMetrics(density)
  // A label's line can be taller than its scaled row: compact has a row of 16 for a line of 18,
  // split 19 for 20, comfortable 26 for 25. The larger of the two becomes the height, giving 18,
  // 20 and 26.
  const labelLineHeight = typeRoleStyle(density, 'label').lineHeight
  // The slot and its text share this one object, so both keep the same minimum: 26, 31 or 42. As a
  // minimum it still lets larger text push the slot open.
  const value = { minHeight: metrics.valueSlotHeight }
  return {
    labelRow: { height: Math.max(metrics.labelRowHeight, labelLineHeight) },
    valueSlot: value,
    valueText: value,
    inputWrap: { height: metrics.inputWrapHeight },
    inputField: { height: metrics.inputFieldHeight },
    actionMinHeight: { minHeight: metrics.actionChipMinHeight },
  }
}

/**
 * Only regroups the metrics: the minimum heights already allow for the line of text, so nothing is
 * compared here. Groups without paddingVertical leave the padding to their component.
 */
export function actionButtonChromeStyles(density: ContentDensity) {
  const metrics = actionButtonLayoutMetrics(density)
  return {
    dockPrimary: {
      minHeight: metrics.dockPrimaryMinHeight,
      contentMinHeight: metrics.dockPrimaryContentMinHeight,
      paddingVertical: metrics.dockPrimaryPaddingVertical,
    },
    detailPrimary: {
      minHeight: metrics.detailPrimaryMinHeight,
      paddingVertical: metrics.detailPrimaryPaddingVertical,
    },
    footerConfirm: {
      minHeight: metrics.footerConfirmMinHeight,
      paddingVertical: metrics.footerConfirmPaddingVertical,
    },
    footerConfirmLarge: { minHeight: metrics.footerConfirmLargeMinHeight },
    small: { minHeight: metrics.smallMinHeight, paddingVertical: metrics.smallPaddingVertical },
    medium: { minHeight: metrics.mediumMinHeight, paddingVertical: metrics.mediumPaddingVertical },
    large: { minHeight: metrics.largeMinHeight, paddingVertical: metrics.largePaddingVertical },
    compact: { minHeight: metrics.compactActionMinHeight },
    purchaseBar: { minHeight: metrics.purchaseBarMinHeight },
  }
}
