/*
 * Opens each gallery section on five screen sizes, checks that nothing sticks out sideways and
 * that controls are large enough to touch, and saves a picture. For each section the viewport goes
 * back to the plain size, the section is opened, the fonts are awaited, and the viewport is then
 * stretched until the section shows in full. The two find functions run inside the page, so they
 * can't use anything declared outside their own bodies.
 */
import type { Page, ViewportSize } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'

const SCREENS = [
  { name: 'small phone', width: 360, height: 640 },
  { name: 'phone', width: 411, height: 891 },
  { name: 'half of a screen', width: 480, height: 400 },
  { name: 'tablet', width: 800, height: 1280 },
  { name: 'wide', width: 1280, height: 800 },
]

for (const { name, ...screen } of SCREENS) {
  test(`nothing runs out of a ${name}, a thumb finds each control, and there is a picture of each`, async ({
    page,
  }, testInfo) => {
    test.slow()
    await page.setViewportSize(screen)
    await page.goto('/#/gallery')
    await page.reload()
    const sections = page.getByTestId('gallery-sections').getByRole('button')
    // The list from all() is taken at once without waiting, so the first button must be there
    // beforehand.
    await expect(sections.first()).toBeVisible()
    for (const section of await sections.all()) {
      // The section before this one may have left the viewport stretched.
      await page.setViewportSize(screen)
      await section.click()
      // Widths measured with a fallback font would differ from the final ones.
      await page.evaluate(() => document.fonts.ready)
      await showWholeSection(page, screen)
      const title = await section.innerText()
      expect(await page.evaluate(findOverhanging), title).toEqual([])
      expect(await page.evaluate(findSmallControls), title).toEqual([])
      await page.screenshot({ path: testInfo.outputPath(`${title}.png`) })
    }
  })
}

/**
 * Adds the height that is scrolled out of sight: a section 500 high with 1700 of content turns a
 * viewport of 891 into 2091. Without such a section the size stays as it is.
 */
async function showWholeSection(page: Page, { width, height }: ViewportSize): Promise<void> {
  const hiddenHeight = await page.evaluate(() => {
    const section = document.querySelector('[data-testid=section]')
    return section ? section.scrollHeight - section.clientHeight : 0
  })
  await page.setViewportSize({ width, height: height + hiddenHeight })
}

/** The page itself never grows wider than the screen: what doesn't fit is cut off. */
function findOverhanging(): readonly string[] {
  const shown = [...document.querySelectorAll('[dir=auto], button, input, textarea')].filter(
    (element) => !element.closest('[aria-hidden=true], [data-testid^=gallery-]'),
  )
  const overhanging = shown.filter((element) => {
    const strip = element.closest('[role=tablist]')
    // The rest of it comes with a swipe.
    if (strip && getComputedStyle(strip).overflowX === 'auto') return false
    const { left, right } = element.getBoundingClientRect()
    // One pixel of slack absorbs fractional layout: on a width of 360 a right edge at 361 passes
    // and one at 361.5 doesn't.
    return left < -1 || right > window.innerWidth + 1
  })
  return overhanging.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent ?? '')
}

/** A thumb needs 44 points each way; what looks smaller has an area around it that takes the touch. */
function findSmallControls(): readonly string[] {
  const NEEDED = 44
  const controls = document.querySelectorAll(
    ':is(button, input, textarea, [role=tab], [role=radio], [role=checkbox]):not([data-testid^=gallery-] *)',
  )
  const enabled = [...controls].filter(
    (control) => !control.matches(':disabled, [aria-disabled=true]'),
  )
  /** The rest of its area comes with a swipe. */
  const isCutByScrolling = (control: Element, centre: number) => {
    let list = control.parentElement
    while (list && !/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement
    if (!list) return false
    const { top, bottom } = list.getBoundingClientRect()
    const hidden = list.scrollHeight - list.clientHeight - list.scrollTop
    return (
      (list.scrollTop > 0 && centre - NEEDED / 2 < top) ||
      (hidden > 1 && centre + NEEDED / 2 > bottom)
    )
  }
  const small = enabled.filter((control) => {
    const { left, right, top, bottom } = control.getBoundingClientRect()
    const [middle, centre] = [(left + right) / 2, (top + bottom) / 2]
    // The area of a field lies beside it, that of a button within.
    const frame = control.closest(':has(> [aria-hidden=true][tabindex="-1"])')
    const area = control.matches('input, textarea') && frame ? frame : control
    // Asks the page what a touch at this point would hit, so areas larger than the drawn box count
    // and covered parts don't. Outside the viewport there is no element, and the answer is false.
    const takes = (x: number, y: number) => area.contains(document.elementFromPoint(x, y))
    // Walks from the centre one pixel at a time and stops at the first miss or after 44 steps. Two
    // opposite walks add up to the size: a button 30 wide comes to about 30 and is reported.
    const reach = (across: number, down: number) => {
      let way = 0
      while (way < NEEDED && takes(middle + across * way, centre + down * way)) way += 1
      return way
    }
    // Points just inside the middle of each side. If one of them isn't hit, the control is partly
    // hidden and can't be measured, so it is skipped.
    const edges = [
      takes(middle, top + 1),
      takes(middle, bottom - 1),
      takes(left + 1, centre),
      takes(right - 1, centre),
    ]
    const isScrolledAway = edges.includes(false)
    if (isScrolledAway || isCutByScrolling(control, centre)) return false
    return reach(-1, 0) + reach(1, 0) < NEEDED || reach(0, -1) + reach(0, 1) < NEEDED
  })
  return small.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent ?? '')
}
