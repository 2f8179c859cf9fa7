/*
 * Feeds planned steps to the two checks and compares the result or the refusal code. `check`
 * builds a normalized snapshot of a small made-up page and validates steps against it, while the
 * later cases call `canonicalizeScreenAgentSteps` or the argument parser directly, with no screen
 * at all. The split matters for failures: those found without a screen carry the index of the
 * step, those found against the snapshot don't.
 */
import { describe, expect, it } from 'vitest'
import { parseScreenAgentInvokeParams } from './invokeParams'
import type { ScreenAgentScreenId } from './protocol'
import { normalizeScreenAgentPageSnapshot } from './requestPayload'
import { allowedScreenAgentTools } from './screens'
import { canonicalizeScreenAgentSteps, validateScreenAgentStepsAgainstSnapshot } from './steps'

/**
 * `canViewInventory` is off so that filling from stock is refused although the transfer screen has
 * that tool.
 */
const permissions = { canEdit: true, canViewPrice: true, canViewInventory: false }
/**
 * `canRegisterSpecs: false` matters only for a line in 'single' mode, so it locks 'out' but not
 * 'back'.
 */
const line = { isNewProductDraft: false, canRegisterSpecs: false }

/**
 * Screens without an entry are checked with an empty context. The exchange screen has one line in
 * each of its two collections, so a step on one list can wrongly name the line of the other.
 */
const contexts: Partial<Record<ScreenAgentScreenId, object>> = {
  salesReturnExchange: {
    ...permissions,
    activeCollectionRef: 'salesExchangeOut',
    customerId: null,
    customerLocked: false,
    productLines: [
      { ...line, lineRef: 'back', collectionRef: 'salesExchangeReturn', specMode: 'multi' },
      { ...line, lineRef: 'out', collectionRef: 'salesExchangeOut', specMode: 'single' },
    ],
  },
  inventoryTransfer: {
    ...permissions,
    activeCollectionRef: 'inventoryTransfer',
    currentShopId: 's1',
    sourceShopId: 's1',
    sourceShopName: '总店',
    targetShopId: null,
    targetShopName: null,
  },
}

/**
 * By default the snapshot offers all that the screen allows; passing fewer `toolNames` narrows it.
 */
function check(
  screenId: ScreenAgentScreenId,
  steps: unknown,
  toolNames: readonly string[] = allowedScreenAgentTools(screenId),
) {
  // Normalizing throws on a bad context, a repeated `targetRef` or a tool foreign to the screen,
  // so a mistake in this setup fails loudly and can't pass for a refused step.
  const snapshot = normalizeScreenAgentPageSnapshot(screenId, {
    context: contexts[screenId] ?? {},
    operables: [
      { targetRef: 'footer/save', type: 'button', label: '保存' },
      { targetRef: 'footer/saveDraft', type: 'button', label: '存草稿' },
      { targetRef: 'undo', type: 'button', label: '撤销', enabled: false },
      { targetRef: 'remark', type: 'input', label: '备注' },
    ],
    toolNames,
  })
  return validateScreenAgentStepsAgainstSnapshot(steps, snapshot, screenId)
}

function tap(targetRef: string) {
  return { op: 'tap', targetRef }
}

function invoke(toolName: string, args: object = {}) {
  return { op: 'invoke', toolName, args }
}

/**
 * Spread into arguments to name the outgoing list, where 'out' belongs and 'back' doesn't.
 */
const out = { collectionRef: 'salesExchangeOut' }

describe('steps planned by the model', () => {
  // 'footer/settle/cash' isn't on the page, yet it gets the submission code, because that rule
  // runs before the target is looked up. 'footer/saveDraft' passes since only a slash or the end
  // may follow `save`. On purchase the same save button may be tapped, as that screen has no
  // collections. In the last two rows, 'out' is a locked line, while a target given by identity
  // alone finds no line to be locked.
  it.each<[ScreenAgentScreenId, unknown, string | undefined]>([
    ['salesReturnExchange', tap('footer/save'), 'voice_submission_unavailable'],
    ['salesReturnExchange', tap('footer/settle/cash'), 'voice_submission_unavailable'],
    ['salesReturnExchange', tap('footer/saveDraft'), undefined],
    ['purchase', tap('footer/save'), undefined],
    ['purchase', tap('footer/print'), 'unknown_target_ref:footer/print'],
    ['purchase', tap('undo'), 'disabled_target_ref:undo'],
    ['purchase', tap('remark'), 'operation_not_allowed:tap:remark'],
    [
      'purchase',
      { op: 'setValue', targetRef: 'footer/save', value: '1' },
      'operation_not_allowed:setValue:footer/save',
    ],
    ['purchase', invoke('clearCollection'), 'unknown_invoke:clearCollection'],
    [
      'inventoryTransfer',
      invoke('fillTransferQuantitiesFromStock', {
        collectionRef: 'inventoryTransfer',
        target: { scope: 'all' },
      }),
      'inventory_permission_required',
    ],
    [
      'inventoryTransfer',
      invoke('addExistingProduct', { productCode: '2001', unitPrice: 5 }),
      'invalid_invoke_params:addExistingProduct:price_role_unavailable',
    ],
    ['salesReturnExchange', invoke('clearCollection'), 'invalid_collection_ref'],
    [
      'salesReturnExchange',
      invoke('clearCollection', { collectionRef: 'purchaseReturn' }),
      'invalid_collection_ref',
    ],
    [
      'salesReturnExchange',
      invoke('removeLines', { ...out, lineRefs: ['out', 'back'] }),
      'stale_collection_line_ref',
    ],
    ['salesReturnExchange', invoke('removeLines', { ...out, lineRefs: ['out'] }), undefined],
    [
      'salesReturnExchange',
      invoke('setLineQuantities', {
        ...out,
        target: { scope: 'lines', lineRefs: ['back'] },
        quantityPlan: { kind: 'set_all', quantity: 1 },
      }),
      'stale_collection_line_ref',
    ],
    [
      'salesReturnExchange',
      invoke('configureProductLine', { ...out, lineRef: 'out', targetMode: 'multi' }),
      'single_spec_registration_unavailable',
    ],
    [
      'salesReturnExchange',
      invoke('configureProductLine', { ...out, targetIdentity: '2001', targetMode: 'multi' }),
      undefined,
    ],
  ])('on %s %j gives %s', (screenId, step, reason) => {
    const result = check(screenId, [step])
    // An accepted step comes back equal to the one sent, so these rows use arguments that are
    // already in their final form.
    expect(result).toEqual(
      reason === undefined ? { ok: true, steps: [step] } : { ok: false, reason },
    )
  })

  it('a tool that the screen did not offer this time stays closed', () => {
    const step = invoke('addProduct', { productCode: '2001' })
    // Passes with the default tools, which proves that the arguments aren't what closes the next
    // call.
    expect(check('purchase', [step])).toMatchObject({ ok: true })
    expect(check('purchase', [step], [])).toEqual({
      ok: false,
      reason: 'unknown_invoke:addProduct',
    })
  })

  it('one refused step refuses them all', () => {
    // The save step is fine alone, but the result holds no steps, so nothing runs halfway.
    expect(check('purchase', [tap('footer/save'), tap('undo')])).toEqual({
      ok: false,
      reason: 'disabled_target_ref:undo',
    })
  })

  // `tap('a')` passes here though no page is known to have that target, since targets are looked
  // up only against a snapshot; hence `failedAt: 1` for the step after it. An array isn't accepted
  // as `args`, and 'constructor', a name that objects inherit, must not be found as a tool.
  it.each([
    [{}, { reason: 'empty_steps' }],
    [[], { reason: 'empty_steps' }],
    [[tap('a'), { op: 'submit' }], { reason: 'invalid_step', failedAt: 1 }],
    [[invoke('clearCollection', [])], { reason: 'invalid_step', failedAt: 0 }],
    [[invoke('constructor')], { reason: 'unknown_invoke:constructor', failedAt: 0 }],
    [
      [tap('a'), invoke('resolveSalesCustomer')],
      {
        reason: 'invalid_invoke_params:resolveSalesCustomer:customer_identity_required',
        failedAt: 1,
      },
    ],
  ])('%j is malformed on every screen', (steps, failure) => {
    expect(canonicalizeScreenAgentSteps(steps)).toMatchObject({ ok: false, ...failure })
  })

  it('tools receive the arguments as checked, and those pass the check again', () => {
    // Two things change on the way: the blanks around '2001' and after '蓝' go, and the spoken axis
    // name becomes 'axis1'.
    const spoken = invoke('configureProductLine', {
      targetIdentity: ' 2001 ',
      axisChanges: [{ op: 'add', axis: '规格一', valueName: '蓝 ' }],
    })
    const steps = [
      invoke('configureProductLine', {
        targetIdentity: '2001',
        axisChanges: [{ op: 'add', axis: 'axis1', valueName: '蓝' }],
      }),
    ]
    expect(canonicalizeScreenAgentSteps([spoken])).toEqual({ ok: true, steps })
    // `validateScreenAgentStepsAgainstSnapshot` canonicalizes whatever it gets, so steps already
    // in this form have to come through unchanged.
    expect(canonicalizeScreenAgentSteps(steps)).toEqual({ ok: true, steps })
  })

  it('the diagnostic tells the model what to mend', () => {
    // Three faults at once: a wrong `role`, no `identity` and an unknown key. All are reported
    // together, so the model can mend them in one go.
    const result = parseScreenAgentInvokeParams('resolveTransferShop', { role: 1, shopId: 'x' })
    // `toMatchObject` still compares the length of arrays, so an additional issue would fail this
    // test.
    expect(result).toMatchObject({
      diagnostic: {
        toolName: 'resolveTransferShop',
        issues: [
          { code: 'invalid_value', path: ['role'] },
          { code: 'missing_field', path: ['identity'], expected: 'string', received: 'undefined' },
          { code: 'unrecognized_keys', path: [], keys: ['shopId'] },
        ],
      },
    })
  })
})
