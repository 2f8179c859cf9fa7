/*
 * Checks how a card made by the server's workflow turns into an action for the device, starting
 * from one shared sample that a test can alter by spreading it.
 */
import { describe, expect, it } from 'vitest'
import {
  salesResolvePipelineResultToClientAction,
  workflowCardOutputToClientAction,
} from './clientActions'

/**
 * No `interactionMode` is given, which is why the expected action says 'blocking'.
 */
const output = {
  action: 'card',
  cardType: 'decision',
  cardId: 'resolver_sales_customer',
  title: '找到多个客户，请先确认',
  mode: 'select',
  _candidateScores: [3, 1],
} as const

describe('what the device is told to do', () => {
  it('keeps the fields of the server to the server', () => {
    expect(salesResolvePipelineResultToClientAction({ kind: 'card', output })).toEqual({
      kind: 'card',
      cardType: 'decision',
      cardId: 'resolver_sales_customer',
      title: '找到多个客户，请先确认',
      interactionMode: 'blocking',
      payload: { mode: 'select' },
    })
  })

  it('sends no card that lacks its title', () => {
    expect(workflowCardOutputToClientAction({ ...output, title: undefined })).toBeUndefined()
  })
})
