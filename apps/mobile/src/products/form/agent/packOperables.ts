import { formatPackUnitSuffix, PACK_UNIT_PRESETS } from '@corvane/shared/catalog'
import type { SnapshotBundle } from '../../../agent/snapshot/bundle'
import {
  registerStringInputField,
  registerTapButton,
  slugifyOperableSegment,
} from '../../../agent/snapshot/operables'
import type { ProductPackForm } from '../useProductPackForm'

/** Lets the assistant fill in how many pieces a pack holds, and show packs or pieces. */
export function registerProductPackFormOperables(
  bundle: SnapshotBundle,
  { readPackInForce, ...form }: ProductPackForm,
): void {
  const { packRatioText, packUnitName, hasConversion, isPackPrice } = readPackInForce()
  const unit = formatPackUnitSuffix(packUnitName)
  registerStringInputField(
    bundle,
    'form/packRatio',
    '包装换算（1 包装 = N 个）',
    packRatioText,
    (text) => {
      form.setPackRatioText(text)
      form.commitPackRatio(text)
    },
    { aliases: ['包装换算', '每盒几个', '换算比', '1盒等于几个'] },
  )
  for (const preset of PACK_UNIT_PRESETS) {
    registerTapButton(
      bundle,
      `form/packUnit/${slugifyOperableSegment(preset)}`,
      `包装单位：${preset}`,
      () => form.setPackUnitName(preset),
      { aliases: [preset, `选 ${preset}`], value: unit === preset },
    )
  }
  if (!hasConversion) return
  registerTapButton(
    bundle,
    'form/viewUnit/pack',
    `按${unit}填写`,
    () => form.setViewIsPackUnit(true),
    { aliases: [`按${unit}`, `${unit}价`, `${unit}数`], value: isPackPrice },
  )
  registerTapButton(
    bundle,
    'form/viewUnit/piece',
    '按个填写',
    () => form.setViewIsPackUnit(false),
    { aliases: ['按个', '个价', '个数'], value: !isPackPrice },
  )
}
