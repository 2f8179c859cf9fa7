import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'

/** A text with its letters and the place of its middle within the line. */
interface ShownText {
  readonly text: string
  readonly letters: string
  readonly x: number
  readonly y: number
}

interface Look {
  readonly height: number
  readonly texts: readonly ShownText[]
}

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '购物车' }).click()
})

test('a finger on a line that has only now come finds its fields', async ({ page }) => {
  await page.getByRole('button', { name: '各种行' }).click()
  await expect(page.getByRole('listitem').first()).toContainText('0-')
  const hasFields = page
    .getByRole('listitem')
    .first()
    .evaluate((first) => {
      const list = first.closest('[role=list]')
      if (!list) throw new Error('no list')
      return new Promise<boolean>((resolve) => {
        const observer = new MutationObserver(() => {
          const picture = list.querySelector('[role=listitem] > [aria-hidden]')
          const row = picture?.parentElement
          if (!picture || !row) return
          observer.disconnect()
          clearInterval(throwing)
          const touches = [new Touch({ identifier: 0, target: picture })]
          const finger = { touches, targetTouches: touches, changedTouches: touches }
          picture.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, ...finger }))
          queueMicrotask(() => resolve(!picture.isConnected && row.querySelector('input') !== null))
        })
        observer.observe(list, { childList: true, subtree: true })
        const throwing = setInterval(() => {
          list.scrollTop += 700
        }, 200)
      })
    })
  expect(await hasFields).toBe(true)
})

test('a list that is thrown shows its lines as they look at rest', async ({ page }) => {
  for (const scene of ['销售', '进货', '退货', '调拨']) {
    await page.getByRole('radio', { name: scene }).click()
    await page.getByRole('button', { name: '各种行' }).click()
    await expect(page.getByRole('listitem').first()).toContainText('0-')
    const { stills, lines } = await throwList(page)
    const codes = Object.keys(lines).filter((code) => code in stills)
    for (const code of codes) {
      expect(stills[code]?.height, code).toBe(lines[code]?.height)
      expect(stills[code]?.texts.map(withoutPlace), code).toEqual(
        lines[code]?.texts.map(withoutPlace),
      )
      for (const [index, { text, x, y }] of (lines[code]?.texts ?? []).entries()) {
        const still = stills[code]?.texts[index]
        expect(Math.abs((still?.x ?? 0) - x), `${code} ${text}`).toBeLessThanOrEqual(1)
        expect(Math.abs((still?.y ?? 0) - y), `${code} ${text}`).toBeLessThanOrEqual(1)
      }
    }
  }
})

const withoutPlace = ({ text, letters }: ShownText) => ({ text, letters })

/** How each line looked on its way past, and how once the list had come to rest. */
function throwList(page: Page) {
  return page
    .getByRole('listitem')
    .first()
    .evaluate(async (first) => {
      const list = first.closest('[role=list]')
      if (!list) throw new Error('no list')
      const isAtEnd = ({ scrollTop, clientHeight, scrollHeight }: Element) =>
        scrollTop + clientHeight >= scrollHeight - 1
      const stills: Record<string, Look> = {}
      const lines: Record<string, Look> = {}
      const readTexts = (node: Node, row: DOMRect): ShownText[] => {
        const isField = node instanceof HTMLInputElement
        if (!isField && !(node instanceof Text)) {
          return [...node.childNodes].flatMap((child) => readTexts(child, row))
        }
        const range = document.createRange()
        range.selectNode(node)
        const box = isField ? node.getBoundingClientRect() : range.getBoundingClientRect()
        const element = isField ? node : node.parentElement
        if (!element) return []
        const { font, color } = getComputedStyle(element)
        return [
          {
            text: isField ? node.value || node.placeholder : node.data,
            letters: `${font} ${color}`,
            x: box.x + box.width / 2 - row.x,
            y: box.y + box.height / 2 - row.y,
          },
        ]
      }
      const read = () => {
        for (const row of list.querySelectorAll('[role=listitem]')) {
          const box = row.getBoundingClientRect()
          const texts = readTexts(row, box)
          const looks = row.querySelector(':scope > [aria-hidden]') ? stills : lines
          const code = texts.find(({ text }) => /^\d+-/.test(text))?.text
          if (code) looks[code] = { texts, height: box.height }
        }
      }
      const observer = new MutationObserver(read)
      observer.observe(list, { childList: true, subtree: true, characterData: true })
      // On a busy machine some come late, and never as a picture or never at rest.
      while (Object.keys(lines).filter((code) => code in stills).length < 15) {
        list.scrollTop = isAtEnd(list) ? 0 : list.scrollTop + 700
        await new Promise((resolve) => setTimeout(resolve, 400))
      }
      observer.disconnect()
      read()
      return { stills, lines }
    })
}
