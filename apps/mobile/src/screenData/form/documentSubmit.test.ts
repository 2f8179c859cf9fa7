/*
 * Runs submissions against the real guard and the real form reducer, without a screen. What a
 * submission reports goes through the reducer into the shared `form`, so tests can check the
 * outcome, the form's status and the lock together. Simple writes come first, then stages, which
 * may write once through `commit`.
 */
import { beforeEach, expect, it } from 'vitest'
import { createInitialState, type DocumentFormAction, documentFormReducer } from './documentForm'
import { createDocumentSubmit, type SubmitStage } from './documentSubmit'
import { createSubmitGuard } from './submitGuard'

/**
 * Shared by the tests and replaced before each, as `success` would otherwise carry over and ignore
 * the next start.
 */
let form = createInitialState({})
beforeEach(() => {
  form = createInitialState({})
})

function openSubmit({ holdOnSuccess = false } = {}) {
  const dispatch = (action: DocumentFormAction<object>) => {
    form = documentFormReducer(form, action)
  }
  const guard = createSubmitGuard('sale')
  const submit = createDocumentSubmit(
    {
      beginSubmit: () => dispatch({ type: 'beginSubmit' }),
      finishSubmit: (result) => dispatch({ type: 'finishSubmit', result }),
    },
    guard,
    holdOnSuccess,
  )
  return { ...submit, guard }
}

const write = async () => 'SO-1'
const fail = async () => {
  throw new Error('库存不足')
}

it('writes one order for a double tap, and another only once the first is released', async () => {
  const { run, release } = openSubmit({ holdOnSuccess: true })
  // Neither call is awaited before the other starts. The first locks and reports its start
  // synchronously, so the second finds the lock and the form is already submitting on the next
  // line.
  const taps = [run(write), run(write)]
  expect(form.submission).toEqual({ status: 'submitting' })
  expect(await Promise.all(taps)).toEqual([
    { status: 'committed', data: 'SO-1' },
    { status: 'busy' },
  ])
  // The write is over, but `holdOnSuccess` keeps the lock until `release`.
  expect(await run(write)).toEqual({ status: 'busy' })
  release()
  expect(await run(write)).toMatchObject({ status: 'committed' })
})

it('can be tried again after a failure', async () => {
  const { run } = openSubmit({ holdOnSuccess: true })
  await expect(run(fail)).rejects.toThrow('库存不足')
  expect(form.submission).toMatchObject({ status: 'error', error: { message: '库存不足' } })
  // A failure frees the lock even with `holdOnSuccess`, and the form may go from error to
  // submitting again.
  expect(await run(write)).toMatchObject({ status: 'committed' })
  expect(form.submission).toEqual({ status: 'success', result: 'SO-1' })
})

it('leaves the form alone when a stage ends without writing', async () => {
  const { runStage, guard } = openSubmit({ holdOnSuccess: true })
  // Without a commit there is nothing to hold the screen for, so the lock is released despite
  // `holdOnSuccess`.
  expect(await runStage(async () => {})).toEqual({ status: 'aborted' })
  await expect(runStage(fail)).rejects.toThrow('库存不足')
  // The form hears of a submission only when a write begins, so a stage that fails before that
  // leaves it idle.
  expect(form.submission).toEqual({ status: 'idle' })
  expect(guard.isLocked()).toBe(false)
})

it('keeps what a stage has written, whatever the stage does next', async () => {
  const { runStage, guard } = openSubmit()
  const outcome = await runStage<string>(async ({ commit }) => {
    await commit(write)
    // This one is refused and makes the stage reject. The first write stands, so its result is
    // returned and the error is merely logged.
    await commit(async () => 'SO-2')
  })
  expect(outcome).toEqual({ status: 'committed', data: 'SO-1' })
  expect(guard.isLocked()).toBe(false)
})

it('waits for a write that the stage didn’t wait for, and tells its failure', async () => {
  const { runStage } = openSubmit()
  const kept: SubmitStage<string>[] = []
  const outcome = await runStage<string>(async (stage) => {
    kept.push(stage)
    // The stage ends while the write may still be running; the outcome has to wait for it all the
    // same.
    void stage.commit(write)
  })
  expect(outcome).toEqual({ status: 'committed', data: 'SO-1' })
  // A handle kept beyond its stage is refused, even though the earlier write went well.
  await expect(kept[0]?.commit(write)).rejects.toThrow('在 stage 结束后不可调用')
  // The stage itself succeeds here, so the rejection can come only from the write.
  await expect(runStage(async ({ commit }) => void commit(fail))).rejects.toThrow('库存不足')
})

it('refuses a second write in a stage', async () => {
  const { runStage } = openSubmit()
  await runStage<string>(async ({ commit }) => {
    await commit(write)
    // Caught within the stage, so the stage goes on to end normally.
    await expect(commit(write)).rejects.toThrow('只能调用一次')
  })
})
