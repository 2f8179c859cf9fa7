/*
 * Draws a cart line at rest, with the header, formula and stepper of the live one but handlers
 * that do nothing. The line is bound from the cart, deriveLineRules decides which parts it has,
 * and readRestingLine turns it into texts. The parts below the header are memoized by deep
 * comparison, so a row that is reused for another line redraws what differs. A touch does no more
 * than call onTouchStart.
 */
import { isValidPackRatio } from '@corvane/shared/catalog'
import isEqual from 'fast-deep-equal'
import { memo, useMemo } from 'react'
import { View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import { StillContext } from '../../../ui/containers/useIsStill'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { ProductThumbnail, type ProductThumbnailProps } from '../../../ui/ProductThumbnail'
import { resolveCartItemImage } from '../../images'
import type { CartItem } from '../../line'
import { policyOf } from '../../policies/policies'
import type { CartScene } from '../../scenes'
import { InlinePriceInput } from '../edit/InlineMoneyField'
import { InlineEdit } from '../edit/inlineEdits'
import { CartQuantityStepper } from '../edit/QuantityStepper'
import type { InlineBadge } from './badges'
import { CartLineHeader } from './CartLineHeader'
import type { LineItemOverrides } from './config'
import { LineFormula } from './LineFormula'
import { deriveLineRules } from './LineProvider'
import { isQuantityReadOnly } from './LineQuantity'
import { metaStyles } from './MetaRow'
import { RefinementToggle } from './RefinementToggle'
import { readRestingLine } from './restingLine'
import { unifiedStyles } from './styles'
import { useCartItemBinding } from './useLineBinding'

export interface LineStillProps {
  readonly scene: CartScene
  readonly itemId: string
  readonly config: LineItemOverrides
  readonly headerLeadingBadge: InlineBadge | undefined
  /** The finger needs the line itself. */
  readonly onTouchStart: () => void
}

/** Those whose height and texts a picture has without their panels and drafts. */
export function canStandStill({ scene, isNewProductDraft, isExpanded, packRatio }: CartItem) {
  // Each test rules out something that the picture doesn't draw: the counted figures of a
  // stocktake, the edit action of a draft, an open panel, and the unit beside the quantity of
  // goods with packs. A closed line with a valid pack ratio is therefore refused.
  return (
    scene !== 'inventoryCheck' && !isNewProductDraft && !isExpanded && !isValidPackRatio(packRatio)
  )
}

/**
 * A line as it looks while nobody touches it, made of the same parts. A list that is thrown draws these, as lines
 * with their fields would take longer than a frame. Few parts change from one line to the next.
 */
export function LineStill({
  scene,
  itemId,
  config: userConfig,
  headerLeadingBadge,
  onTouchStart,
}: LineStillProps) {
  const { data, config } = useCartItemBinding({ scene, itemId, userConfig })
  const canViewSensitivePrice = usePermission('sensitive.price.purchase')
  const { resting, hasStepper, showSkuMatrix } = useMemo(() => {
    // Built on the same rules as the live line, so that the two agree on matrix, stepper and
    // price. The permission belongs in the dependencies: without it the old price texts would stay
    // when the right changes.
    const rules = deriveLineRules(data, config, scene)
    return {
      ...rules,
      hasStepper: !isQuantityReadOnly({ ...rules, data }),
      resting: readRestingLine({ ...rules, data, config, scene }, canViewSensitivePrice),
    }
  }, [data, config, scene, canViewSensitivePrice])
  // The context tells the parts below that they stand still. Screen readers are kept out, as they
  // would otherwise offer buttons that do nothing.
  return (
    <StillContext value>
      <View aria-hidden onTouchStart={onTouchStart} style={unifiedStyles.container}>
        <CartLineHeader
          data={data}
          config={config}
          leadingBadge={headerLeadingBadge}
          onDelete={rest}
        />
        <Content
          {...resting}
          image={config.showImage ? resolveCartItemImage(data) : undefined}
          hasStepper={hasStepper}
          canDecrement={resting.quantity > policyOf(scene).minQuantity}
          showSubtotal={config.showSubtotal}
          showSkuMatrix={showSkuMatrix}
        />
      </View>
    </StillContext>
  )
}

/**
 * One function for all uses: the header's delete button is memoized on its handler, and a new one
 * per render would draw it again each time.
 */
const rest = () => {}

/** Below the header. Lines that are thrown past often differ in nothing else. */
const Content = memo(function Content({ image, showSkuMatrix, ...formula }: ContentProps) {
  return (
    <View style={unifiedStyles.content}>
      {image && <Picture {...image} />}
      <View style={unifiedStyles.contentInfo}>
        <Formula {...formula} />
        {showSkuMatrix && <Toggle />}
      </View>
    </View>
  )
}, isEqual)

/**
 * Keep functions made during a render out of these props. isEqual compares functions by identity,
 * so one of them would make each comparison fail and the memo useless. Objects built anew with the
 * same contents do no harm.
 */
type ContentProps = FormulaProps & {
  readonly image: ProductThumbnailProps | undefined
  readonly showSkuMatrix: boolean
}

/**
 * Has a memo of its own, so that the picture stays when just the figures beside it change. The
 * size comes after the spread and wins over one in the image.
 */
const Picture = memo(function Picture(image: ProductThumbnailProps) {
  return (
    <View style={unifiedStyles.imageContainer}>
      <ProductThumbnail {...image} size={useChromeSize(52)} />
    </View>
  )
}, isEqual)

type FormulaProps = ReturnType<typeof readRestingLine> & {
  readonly hasStepper: boolean
  readonly canDecrement: boolean
  readonly showSubtotal: boolean
}

/**
 * The two draw functions are made in here, below the memo, and not handed in, as new ones would
 * undo the comparison. A read-only quantity goes through the same stepper, so it keeps the look
 * that it has on the live line.
 */
const Formula = memo(function Formula(props: FormulaProps) {
  const { quantityText, pricing, hasStepper, canDecrement, showSubtotal } = props
  return (
    <LineFormula
      quantityText={quantityText}
      pricing={pricing}
      showSubtotal={showSubtotal}
      hasQuantityStepper={hasStepper}
      drawQuantity={({ width, fontSize }) => (
        <CartQuantityStepper
          quantityText={quantityText}
          readOnly={!hasStepper}
          canDecrement={canDecrement}
          qtyInputWidth={width}
          fontSize={fontSize}
          {...NO_FIELD}
        />
      )}
      drawPriceField={(size) => (
        <InlinePriceInput
          {...size}
          edit={{ ...NO_EDIT, draftText: pricing.displayedTopPriceText }}
          hasWarning={pricing.warnMixedDealPrice}
          inputId=""
          voiceFeedbackLabel=""
        />
      )}
    />
  )
}, isEqual)

/**
 * What the stepper needs for a field that nobody is in. It is spread last, so a name added here
 * wins over the same prop set above it.
 */
const NO_FIELD = {
  isFocused: false,
  inputId: '',
  stepRevision: 0,
  voiceFeedbackLabel: '',
  onChangeText: rest,
  onDecrement: rest,
  onIncrement: rest,
}
/**
 * One InlineEdit does for all resting lines, because starting and finalizing do nothing here.
 * Formula adds the price text of its own line on a copy.
 */
const NO_EDIT = {
  source: new InlineEdit(),
  isEditing: false,
  setDraftText: rest,
  startEditing: rest,
  finalizeEditing: rest,
}

/**
 * Takes no props, so a new line in the row doesn't redraw it. It can be drawn closed for good,
 * since canStandStill refuses expanded lines. The styles are those of MetaRow, so a change of
 * spacing there reaches this row too.
 */
const Toggle = memo(function Toggle() {
  return (
    <View style={metaStyles.row}>
      <View style={metaStyles.specs}>
        <RefinementToggle isOpen={false} onPress={rest} />
      </View>
    </View>
  )
})
