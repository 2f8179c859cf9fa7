import { expect, test } from '../../../../../tools/browserTest'

const SCREENS = [
  { name: 'phone', width: 411, height: 891 },
  { name: 'tablet', width: 800, height: 1280 },
  { name: 'wide', width: 1280, height: 800 },
]

for (const { name, width, height } of SCREENS) {
  test(`no control runs out of a ${name}, and there is a picture of each`, async ({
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
      const overflow = await page.evaluate(
        () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
      )
      expect(overflow, `${title} is wider than the screen`).toBeLessThanOrEqual(0)
      await page.screenshot({ path: testInfo.outputPath(`${title}.png`) })
    }
  })
}
