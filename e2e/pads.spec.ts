/*
 * Takes the photo of a letterhead all the way to an invoice printed into the blank part of that
 * paper. The steps share one page and build on each other: the margins found in the photo are
 * changed and put back, then one is dragged, and the result stays in a shared variable for both
 * print checks. marginsOn reads the four fields and expectWithin holds the printed texts against
 * them. The slip of the printer set on the test page moves the limits expected for the invoice.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, pick, signUpAndSetUp } from './support/app'
import { swipe } from './support/gestures'
import { type PrintedPage, printed, printedHtml } from './support/paper'
import { LETTERHEAD, takePhoto } from './support/photos'
import { writeSale } from './support/sales'

const SIDES = { top: 'من الأعلى', bottom: 'من الأسفل', right: 'من اليمين', left: 'من اليسار' }

/** In millimetres, as the page writes them. */
async function marginsOn(page: Page) {
  // inputValue gives text, and Number makes it comparable with the measurements of the printed
  // page.
  const read = async (label: string) => Number(await field(page, label).inputValue())
  const [top, bottom, right, left] = [
    await read(SIDES.top),
    await read(SIDES.bottom),
    await read(SIDES.right),
    await read(SIDES.left),
  ]
  return { top, bottom, right, left }
}

type Margins = Awaited<ReturnType<typeof marginsOn>>

/**
 * Checks each page against the margins. Texts are measured from the left and top edges, so the
 * right and bottom margins are first taken off the width and height.
 */
function expectWithin(pages: readonly PrintedPage[], { top, bottom, right, left }: Margins) {
  for (const { width, height, texts } of pages) {
    // A page with no text has nothing outside its margins, so at least six texts are demanded
    // before the check means something.
    expect(texts.length, 'texts on the page').toBeGreaterThan(5)
    // The sides allow a tenth of a millimetre. The offending texts are collected instead of
    // counted, so that a failure shows them.
    const outside = texts.filter(
      (text) =>
        text.left < left - 0.1 ||
        text.right > width - right + 0.1 ||
        // What stands on a line reaches some millimetres above it.
        text.line < top + 2 ||
        text.line > height - bottom,
    )
    expect(outside).toEqual([])
  }
}

test('a photographed letterhead becomes a pad, and an invoice is printed into its blank part', async ({
  page,
}) => {
  test.slow()
  await signUpAndSetUp(page)
  const id = await writeSale(page, { customer: 'خالد', lines: [{ name: 'أرز', qty: 2, price: 10 }], paid: 5 })

  await test.step('the sheet is found in its photo, and the blank part on it', async () => {
    await page.goto('/settings/documents')
    await page.getByRole('button', { name: /^الورق المطبوع مسبقًا/ }).click()
    const photo = await takePhoto(page, 'letterhead.jpg', 1500, 2000, 'letterhead')
    await pick(page, () => button(page, 'من الصور').click(), photo)
    await expect(page.getByText('وجدنا حواف ورقتك')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'احفظ صورة الورق').click()
    await expect(page.getByText('حدّدنا منطقة الطباعة من صورة ورقتك')).toBeVisible()
    const { frame, headEnds, footStarts } = LETTERHEAD
    const { top, bottom, right, left } = await marginsOn(page)
    // The print area starts 3 mm clear of the letterhead. As the edges are measured in a photo,
    // each comparison allows a small difference.
    expect(Math.abs(top - (headEnds + 3))).toBeLessThanOrEqual(1.5)
    // footStarts counts from the top of a sheet 297 mm high, while the margin counts from the
    // bottom, hence the subtraction before the 3 mm are added.
    expect(Math.abs(bottom - (297 - footStarts + 3))).toBeLessThanOrEqual(2.5)
    for (const side of [right, left]) expect(Math.abs(side - (frame + 3))).toBeLessThanOrEqual(1)
    await expectAccessible(page)
  })

  await test.step('two sides always leave room for a document between them', async () => {
    const { right, left } = await marginsOn(page)
    // Leaves the field after filling it, so that the value checked is the one the page settles on.
    const type = async (label: string, mm: number) => {
      await field(page, label).fill(String(mm))
      await field(page, label).blur()
    }
    await type(SIDES.right, 100)
    await type(SIDES.left, 150)
    // With 100 mm on the right, the 150 asked for is cut to 70. On an A4 sheet, 210 mm wide, that
    // leaves 40 mm for the document.
    await expect(field(page, SIDES.left)).toHaveValue('70')
    // Puts back what was found in the photo, because the steps below print into these margins.
    await type(SIDES.left, left)
    await type(SIDES.right, right)
  })

  // Declared outside the steps because the drag sets it and both print checks read it.
  let margins: Margins
  await test.step('its upper edge follows the finger, and the page does not', async () => {
    const before = await marginsOn(page)
    const edge = page.getByRole('slider', { name: 'الحافة العليا' })
    await swipe(edge, 'finger', { y: 60 })
    // marginsOn reads once without retrying, so the field has to have changed before it is called.
    await expect(field(page, SIDES.top)).not.toHaveValue(String(before.top))
    margins = await marginsOn(page)
    // The drag may change the top margin alone; the other three must equal what they were.
    expect(margins).toEqual({ ...before, top: expect.any(Number) })
    expect(margins.top - before.top).toBeGreaterThan(30)
  })

  await test.step('a test page shows where the printer prints, and its slip is put right', async () => {
    await button(page, 'اطبع صفحة اختبار').click()
    expectWithin(await printed(page), margins)
    // Four presses of half a millimetre make 2 mm to the left, which the field for the right shows
    // as -2.
    for (let step = 0; step < 4; step++) await button(page, 'إلى اليسار نصف مليمتر').click()
    await expect(field(page, 'إلى اليمين')).toHaveValue('-2')
    await page.getByRole('switch', { name: 'اطبع على هذا الورق' }).click()
    await expect(page.getByRole('switch', { name: 'اطبع على هذا الورق' })).toBeChecked()
  })

  await test.step('an invoice lies in the blank part, without the letterhead', async () => {
    await page.goto(`/invoice/${id}`)
    const banner = page.getByRole('alert').filter({ hasText: 'الطباعة على ورق مطبوع مسبقًا' })
    await expect(banner).toBeVisible()
    await button(page, 'طباعة').click()
    const html = await printedHtml(page)
    expect(html).toContain('خالد')
    // The shop's printed name has no place on paper with a letterhead of its own. It returns below
    // once the pad is switched off.
    expect(html).not.toContain('محل النور')
    // Everything lies 2 mm further left, so the limit on the right grows by 2 and the one on the
    // left shrinks by 2.
    expectWithin(await printed(page), { ...margins, right: margins.right + 2, left: margins.left - 2 })

    await button(banner, 'إيقاف').click()
    await expect(banner).toBeHidden()
    await button(page, 'طباعة').click()
    // Polls, because the page may still hold the earlier print just after the click.
    await expect.poll(() => printedHtml(page)).toContain('محل النور')
  })
})
