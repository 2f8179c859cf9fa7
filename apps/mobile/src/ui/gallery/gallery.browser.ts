import { expect, test } from '../../../../../tools/browserTest'

const SCREENS = [
  { name: 'small phone', width: 360, height: 640 },
  { name: 'phone', width: 411, height: 891 },
  { name: 'tablet', width: 800, height: 1280 },
  { name: 'wide', width: 1280, height: 800 },
]

for (const { name, width, height } of SCREENS) {
  test(`nothing runs out of a ${name}, and there is a picture of each control`, async ({
    page,
  }, testInfo) => {
    test.slow()
    await page.setViewportSize({ width, height })
    await page.goto('/#/gallery')
    await page.reload()
    const sections = page.getByTestId('gallery-sections').getByRole('button')
    await expect(sections.first()).toBeVisible()
    for (const section of await sections.all()) {
      await section.click()
      await page.evaluate(() => document.fonts.ready)
      const title = await section.innerText()
      expect(await page.evaluate(findOverhanging), title).toEqual([])
      await page.screenshot({ path: testInfo.outputPath(`${title}.png`) })
    }
  })
}

/** The page itself never grows wider than the screen: what doesn't fit is cut off. */
function findOverhanging(): readonly string[] {
  const shown = [...document.querySelectorAll('[dir=auto], button, input, textarea')].filter(
    (element) => !element.closest('[aria-hidden=true], [data-testid^=gallery-]'),
  )
  const overhanging = shown.filter((element) => {
    const { left, right } = element.getBoundingClientRect()
    return left < -1 || right > window.innerWidth + 1
  })
  return overhanging.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent ?? '')
}
