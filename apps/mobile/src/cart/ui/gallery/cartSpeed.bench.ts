/*
 * Measures the cart with an order of 200 lines on a slowed-down processor: the time of a key
 * press, the lines a key redraws and the frames dropped while scrolling. The three share one page
 * and run in a fixed order, because each goes on from the state that the one before it left.
 */
import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../../tools/bench'
import { measureApplication } from '../../../../../../tools/benchBrowser'
import { timeKeyPresses } from '../../../../../../tools/keyPresses'

/** A cheap phone beside the machine on which this runs. */
const SLOWDOWN = 4
const KEYS = '1234567890'

/** Types into an order of 200 lines of 16 colours and sizes each, and scrolls from its first line to its last. */
export function measure(): Promise<readonly Measurement[]> {
  return measureApplication(async (openPage) => {
    const page = await openPage()
    await page.setViewportSize({ width: 390, height: 844 })
    await page.goto('/#/gallery')
    await page.reload()
    // With a finger: rows that pass under a mouse cost the browser more, and a phone has none.
    await page.getByRole('button', { name: '购物车' }).tap()
    await page.getByRole('button', { name: '200 行' }).tap()
    const devTools = await page.context().newCDPSession(page)
    // Slowed down only now, so that loading the page and asking for the order run at full speed.
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    // The redraw is measured with a Backspace in the price field that measureKeys leaves focused,
    // and the scroll begins by leaving that field.
    return [await measureKeys(page), await measureRedraw(page), await measureScroll(page)]
  })
}

async function measureKeys(page: Page): Promise<Measurement> {
  const price = page.getByRole('textbox', { name: '单价' }).nth(1)
  await price.tap()
  // The times are read as sorted upwards: of ten, the one at index 5 stands for the middle and the
  // last is the slowest. Without a value the result is NaN.
  const times = await timeKeyPresses(page, KEYS)
  return {
    what: 'a key typed into a price until it is on the screen, ms',
    value: times[KEYS.length / 2] ?? Number.NaN,
    wanted: 50,
    details: `slowest ${times.at(-1)} ms`,
  }
}

async function measureRedraw(page: Page): Promise<Measurement> {
  await page.evaluate(() => {
    // Kept on the window because a later evaluate has to read it. As a set it counts a line once,
    // however many of its nodes change.
    window.changedRows = new Set()
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        // A change of text is reported on the text node, which has no closest, so its parent
        // element is asked.
        const element = target instanceof Element ? target : target.parentElement
        const row = element?.closest('[role=listitem]')
        if (row) window.changedRows.add(row)
      }
    }).observe(document.body, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    })
  })
  await page.keyboard.press('Backspace')
  await page.waitForTimeout(500)
  const value = await page.evaluate(() => window.changedRows.size)
  return { what: 'lines that a key changes on the screen', value, wanted: 1 }
}

async function measureScroll(page: Page): Promise<Measurement> {
  await page.keyboard.press('Tab')
  // The function is sent to the page as source, so it may use nothing from this module.
  const { frames, duration } = await page.getByRole('listitem').first().evaluate(scrollToEnd)
  // At 60 frames a second, 3000 ms are due 180 frames; 171 drawn ones are 5% dropped. More frames
  // than due count as 0%.
  const due = duration / (1000 / 60)
  return {
    what: 'frames dropped on the way from the first line to the last, %',
    value: Math.max(0, 100 * (1 - frames / due)),
    wanted: 5,
    details: `${frames} frames in ${Math.round(duration)} ms`,
  }
}

/** As fast as a thumb throws the list. */
async function scrollToEnd(row: Element) {
  let list = row.parentElement
  // Climbs to the nearest ancestor whose content is higher than itself; the one pixel allows for
  // rounding.
  while (list && list.scrollHeight <= list.clientHeight + 1) list = list.parentElement
  if (!list) throw new Error('The list does not scroll')
  let frames = 0
  const start = performance.now()
  // The heights are read again on each turn, since the list may grow while it draws new lines.
  while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
    const before = list.scrollTop
    list.scrollTop += 60
    await new Promise(requestAnimationFrame)
    frames += 1
    // Ends the loop when the list no longer moves, which would otherwise go on for ever short of
    // the end.
    if (list.scrollTop === before) break
  }
  return { frames, duration: performance.now() - start }
}

declare global {
  interface Window {
    changedRows: Set<Element>
  }
}
