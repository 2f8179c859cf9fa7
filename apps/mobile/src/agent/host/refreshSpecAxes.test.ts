/*
 * One test walks through the three cases of a refresh: no business entered, a business without
 * changes of its own, and one whose change is still pending. They share one store and one mocked
 * client, so their order matters: the call count at the end covers the whole run.
 */
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { afterEach, expect, it, vi } from 'vitest'
import { enterSpecAxisLabels, specAxisLabels } from '../../services/settings/specAxisLabels'
import { systemApiClient } from '../../services/settings/systemApi'
import { productSpecContext } from '../tools/specAxes'
import { refreshProductSpecAxes } from './refreshSpecAxes'

vi.mock('../../platform/deviceSecrets', () => import('../../services/testDevice'))
vi.mock('../../platform/keyValue', () => import('../../services/testDevice'))
vi.mock('../../platform/runtimeConfigModule', () => import('../../services/testDevice'))

afterEach(() => enterSpecAxisLabels(undefined))

const MATERIAL = { color: '材质', size: '长度' }

it('takes over the words of the business, but not over those that were changed here', async () => {
  const fetched = vi.spyOn(systemApiClient, 'getSpecAxisLabelsSettings').mockResolvedValue(MATERIAL)
  await refreshProductSpecAxes()
  expect(fetched).not.toHaveBeenCalled()
  enterSpecAxisLabels('shop')
  await refreshProductSpecAxes()
  expect(productSpecContext()).toEqual({ specAxes: { axis1: '材质', axis2: '长度' } })

  // Pending labels stop the refresh before it asks, so the count stays at one from the step
  // before.
  specAxisLabels.keep('shop', { value: DEFAULT_SPEC_AXIS_LABELS, isPending: true })
  await refreshProductSpecAxes()
  expect(fetched).toHaveBeenCalledOnce()
  expect(productSpecContext()).toEqual({ specAxes: { axis1: '颜色', axis2: '尺码' } })
})
