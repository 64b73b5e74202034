/*
 * Checks what reaches paper: its size, its page count and the words on it. The first tests print
 * through the app and inspect the result. The others build a document from fixtures, turn settings
 * and document into HTML with `drawn`, and lay that out with `printedAs`, which returns pages with
 * their texts and positions. Sizes are in millimetres and money is in thousandths. Many cases loop
 * over papers and templates, so the assertions carry a label that tells which combination failed.
 */
import { expect, test } from '@playwright/test'

import { consolidate } from '../src/core/parties/consolidation'
import { leaseSheetView } from '../src/core/rentals/leaseSheet'
import { aClosing, anInvoice, anInvoiceLine, aPayment } from '../src/core/sales/testing/fixtures'
import { INVOICE_TEMPLATES, type Paper } from '../src/core/settings/documentDesign'
import { mergeSettings } from '../src/core/settings/settings'
import { aLease, aProperty, aRentalUnit } from '../src/core/trade/testing/fixtures'
import type { PrintDoc } from '../src/features/print/documents'
import { button, signUpAndSetUp } from './support/app'
import { expectWithinPaper, papersOf, printed, printedAs } from './support/paper'
import { writeSale } from './support/sales'
import { sampleSheets } from './support/sampleSheets'
import { drawn } from './support/sheets'

test('a test page fills the width of the paper that this device prints on', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.goto('/settings/printing')
  await button(page, 'اطبع صفحة تجربة').click()
  const [sheet, ...others] = await printed(page)
  expect(others).toEqual([])
  // With a precision of 0 the sheet may differ from A4 by less than half a millimetre.
  expect(sheet).toMatchObject({ width: expect.closeTo(210, 0), height: expect.closeTo(297, 0) })

  await page.getByRole('button', { name: /مقاس الورق على هذا الجهاز/ }).click()
  await page.getByText('رول 80 مم').click()
  await expect(page.getByText('على رول 80 مم.')).toBeVisible()
  await button(page, 'اطبع صفحة تجربة').click()
  // Waits for the frame of the second print, so that the A4 sheet from before is not measured in
  // its place.
  await expect(papersOf(page).and(page.locator('[srcdoc*="72 مم"]'))).toBeAttached()
  const roll = await printed(page)
  expect(roll).toHaveLength(1)
  // The length of a roll follows its content, so it is checked loosely: a precision of -1.5 allows
  // about 16 mm either way around 60.
  expect(roll[0]).toMatchObject({ width: expect.closeTo(80, 0), height: expect.closeTo(60, -1.5) })
  expectWithinPaper(roll)
})

test('paper is not held up by a face that never comes', async ({ page }) => {
  await signUpAndSetUp(page)
  // The handler neither answers nor aborts, so requests for the faces stay pending for good. It
  // has to be in place before the page loads.
  await page.route('**/print/faces/**', () => {})
  await page.goto('/settings/printing')
  // Replaces `print` in each print frame with a mark on the body, which shows that printing was
  // reached. The frame appears only after the button is pressed, so a short interval keeps looking
  // for it.
  await page.evaluate(() => {
    const watch = () => {
      for (const frame of document.querySelectorAll<HTMLIFrameElement>('iframe[srcdoc]'))
        if (frame.contentWindow)
          frame.contentWindow.print = () => document.body.setAttribute('data-printed', '')
    }
    setInterval(watch, 20)
  })
  await button(page, 'اطبع صفحة تجربة').click()
  // Leaves the app time to give up on the faces before it prints.
  await expect(page.locator('body[data-printed]')).toBeAttached({ timeout: 20_000 })
})

test('a sale goes to paper with the figures of its page', async ({ page }) => {
  await signUpAndSetUp(page)
  const names = Array.from({ length: 3 }, (_, at) => `قطعة ${at + 1}`)
  await writeSale(page, {
    customer: 'خالد <b>المصراتي</b>',
    lines: names.map((name) => ({ name, qty: 2, price: 12.5 })),
    paid: 20,
  })
  await page.getByRole('button', { name: 'طباعة' }).click()
  const pages = await printed(page)
  expect(pages).toHaveLength(1)
  expectWithinPaper(pages)
  // Whole trimmed texts are compared, so 25 must stand by itself and is not satisfied by a longer
  // number that contains it.
  const texts = pages[0]?.texts.map(({ text }) => text.trim()) ?? []
  // Three lines of 25, the total twice with its words, what was paid, and what is left.
  expect(texts).toEqual(expect.arrayContaining(['25', '75', '20', '55', '#1']))
})

test("credit that a sale used up is not printed as still the customer's", async () => {
  // The customer had 300 in credit before a sale of 400. He pays 100 in cash and the credit covers
  // the rest.
  const sale = anInvoice({ customerId: 'c', total: 400_000, priorBalance: -300_000 })
  const invoice = { ...sale, paid: 400_000, remaining: 0, status: 'paid', overdue: false } as const
  const payments = [
    aPayment({ id: 'cash', amount: 100_000 }),
    aPayment({ id: 'credit', amount: 300_000, fromBalance: true }),
  ]
  const settings = mergeSettings({})
  const html = await drawn({
    settings,
    paper: 'a4',
    copies: 1,
    target: 'printer',
    doc: { kind: 'invoice', invoice, payments },
  })
  // Tags become spaces and runs of space collapse, so the pattern reads the sheet as one line
  // whatever its markup.
  const account = html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')
  // Only the 100 in cash reduces what the sale adds to the account: 400 less 100 adds 300, which
  // cancels the earlier credit of 300 and leaves 0. Counting the credit as a payment here as well
  // would use it twice.
  expect(account).toMatch(/رصيد لكم سابقًا 300 .*هذه الفاتورة \+ 300 .*المستحق على الحساب 0 /)
})

test('a large debt keeps all its digits at the largest type size', async ({ page }) => {
  // In thousandths: with the earlier debt of 150,000.5 the account comes to 1,543,358,906.75, the
  // figure looked for below.
  const total = 1_543_208_906_250
  const sale = anInvoice({ customerId: 'c', subtotal: total, total, priorBalance: 150_000_500 })
  const invoice = { ...sale, paid: 0, remaining: total, status: 'unpaid', overdue: true } as const
  // Each paper goes with the smallest distance from its left edge at which text may begin.
  for (const [paper, margin] of [
    ['a4', 12],
    ['a5', 9],
  ] as const) {
    const settings = mergeSettings({ docTextScale: 1.3 })
    const job = { settings, paper, copies: 1, target: 'printer' } as const
    const html = await drawn({ ...job, doc: { kind: 'invoice', invoice, payments: [] } })
    const [sheet] = await printedAs(page, html)
    expect(sheet?.texts.map(({ text }) => text)).toContain('1,543,358,906.75')
    // A right-to-left line that is too long spills out on the left, so text that starts inside the
    // margin means an overflow.
    expect(sheet?.texts.filter(({ left }) => left < margin)).toEqual([])
  }
})

test('the amount of a ruled receipt stands on one line at the largest type size', async ({ page }) => {
  const settings = mergeSettings({ template: 'form', docTextScale: 1.4 })
  const voucher = { variant: 'receipt', amount: 123_456_789_500, date: '2026-03-10', method: 'cash' } as const
  const doc = { kind: 'voucher', vouchers: [voucher] } as const
  const [sheet] = await printedAs(
    page,
    await drawn({ settings, paper: 'a5', copies: 1, target: 'printer', doc }),
  )
  // The amount must be found as one text; an amount broken over two lines would not match.
  expect(sheet?.texts.map(({ text }) => text)).toContain('123,456,789.5')
})

test('a word that is longer than its line reaches paper to its last letter', async ({ page }) => {
  // The letter q occurs nowhere else in the link, so counting it tells whether any part of the
  // long word was lost.
  const link = `maps.example/${'q'.repeat(150)}`
  const sale = anInvoice({ customerName: link, customerAddress: link, notes: link })
  const invoice = { ...sale, paid: 0, remaining: sale.total, status: 'unpaid', overdue: false } as const
  const voucher = { variant: 'receipt', amount: 5_000, date: '2026-03-10', partyName: link } as const
  // Each document is paired with how often it prints the link: the invoice three times, as name,
  // address and notes, the others once.
  const docs: [PrintDoc, places: number][] = [
    [{ kind: 'invoice', invoice, payments: [] }, 3],
    [{ kind: 'voucher', vouchers: [voucher] }, 1],
    [{ kind: 'statement', party: 'customer', props: { name: link, lines: [], to: '2026-03-10' } }, 1],
  ]
  for (const template of ['classic', 'form'] as const)
    for (const [doc, places] of docs) {
      const settings = mergeSettings({ template })
      const html = await drawn({ settings, paper: 'a5', copies: 1, target: 'printer', doc })
      const words = (await printedAs(page, html)).flatMap(({ texts }) => texts.map(({ text }) => text))
      // The word may break over lines, so the pieces are joined before counting. The invoice must
      // yield 450 letters, the other two 150.
      expect(words.join('').match(/q/g), `${doc.kind}, ${template}`).toHaveLength(150 * places)
    }
})

test('whoever signs an invoice sees its total on the same sheet', async ({ page }) => {
  test.slow()
  // Invoices of 1 to 24 lines, so that the end of the text falls at many different heights on the
  // sheet, including close to its foot.
  const invoices = Array.from({ length: 24 }, (_, at) => {
    const items = Array.from({ length: at + 1 }, (_line, line) => anInvoiceLine({ name: `صنف ${line + 1}` }))
    const sale = anInvoice({ id: `sale-${at}`, items, customerId: 'c', priorBalance: 150_000 })
    const state = { paid: 0, remaining: sale.total, status: 'unpaid', overdue: false } as const
    return { invoice: { ...sale, ...state }, payments: [] }
  })
  const pagesOf = async (paper: Paper, template: string, from: typeof invoices) => {
    // The currency symbol is set to Latin letters that are easy to find, and stands for the total
    // in the search below.
    const settings = mergeSettings({ template, showSignature: true, currencySymbol: 'LYD' })
    const doc = { kind: 'invoices', title: '', invoices: from } as const
    const html = await drawn({ settings, paper, copies: 1, target: 'printer', doc })
    const pages = await printedAs(page, html)
    // One string for each page, so that two words can be tested for being on the same sheet.
    return pages.map(({ texts }) => texts.map(({ text }) => text).join(' '))
  }

  for (const paper of ['a4', 'a4-landscape', 'a5', 'a5-landscape'] as const)
    for (const template of ['classic', 'form']) {
      const signed = (await pagesOf(paper, template, invoices)).filter((text) => text.includes('توقيع'))
      // As many signed pages as invoices. Without this count, a layout that printed no signatures
      // would pass the next check trivially.
      expect(signed, `${template} on ${paper}`).toHaveLength(invoices.length)
      expect(signed.filter((text) => !text.includes('LYD'))).toEqual([])
    }
  // The lowest paper holds a short one whole.
  for (const template of INVOICE_TEMPLATES)
    expect(await pagesOf('a5-landscape', template, invoices.slice(0, 1)), template).toHaveLength(1)
})

/**
 * The image is inline, so drawing it needs no stored asset. The receipt, the closing and the lease
 * below all carry it.
 */
const STAMP = {
  kind: 'stamp',
  src: 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==',
  placement: 'footer-end',
  scale: 1,
} as const

test('a stamped receipt fits on half a sheet', async ({ page }) => {
  const voucher = { variant: 'receipt', amount: 5_000, date: '2026-03-10', forNumbers: ['12'] } as const
  // Everything optional that takes up height is switched on together: a remaining balance, an
  // invoice number, a note, a phone number and the stamp.
  const doc = { kind: 'voucher', vouchers: [{ ...voucher, remaining: 2_000 }], marks: [STAMP] } as const
  for (const paper of ['a5', 'a5-landscape'] as const)
    for (const template of ['classic', 'form']) {
      const settings = mergeSettings({ template, merchantNote: 'شكرًا', merchantPhone: '0912345678' })
      const html = await drawn({ settings, paper, copies: 1, target: 'printer', doc })
      expect(await printedAs(page, html), `${template} on ${paper}`).toHaveLength(1)
    }
})

// Grows three kinds of document row by row across a page break and looks at what the last page
// holds at each length.
test('no last sheet carries only stamps, signatures or the foot', async ({ page }) => {
  test.slow()
  const date = '2026-03-10'
  const rows = <Row>(count: number, row: (at: number) => Row) =>
    Array.from({ length: count }, (_, at) => row(at))
  // The length varies through the items of one consolidated invoice; the list of gathered sales
  // stays at a single row.
  const closing = (count: number): PrintDoc => {
    const items = rows(count, (at) => anInvoiceLine({ name: `صنف ${at}` }))
    const gathered = { id: 'a', kind: 'sale', number: '1', date, total: 10_000, paid: 0 } as const
    return {
      kind: 'closing',
      closing: aClosing({ notes: 'شكرًا' }),
      consolidation: consolidate([anInvoice({ items })]),
      rows: [gathered],
      marks: [STAMP],
    }
  }
  const statement = (count: number): PrintDoc => {
    const lines = rows(count, (at) => ({ key: `${at}`, date, label: '', debit: 1, credit: 0, balance: at }))
    return { kind: 'statement', party: 'customer', props: { name: 'سالم', lines, to: date } }
  }
  const lease = (count: number): PrintDoc => {
    const periods = rows(count, (index) => ({
      index,
      start: date,
      end: date,
      months: 1,
      monthly: 1_000,
      amount: 1_000,
    }))
    const sheet = leaseSheetView(aLease(), aRentalUnit(), aProperty(), 0)
    // The periods computed for the sample lease are replaced, so that the length of the table is
    // set by `count` alone.
    return { kind: 'lease', sheet: { ...sheet, periods }, marks: [STAMP] }
  }

  // The sheet is full somewhere between these lengths.
  for (const [make, from, to] of [
    [closing, 16, 28],
    [closing, 48, 60],
    [statement, 23, 32],
    [lease, 8, 20],
  ] as const) {
    const counts = new Set<number>()
    // Steps of three keep the number of layouts down: 16, 19, 22, 25 and 28 rows for the first
    // range.
    for (let count = from; count <= to; count += 3) {
      const settings = mergeSettings({ merchantName: 'محل النور' })
      const html = await drawn({ settings, paper: 'a4', copies: 1, target: 'printer', doc: make(count) })
      const pages = await printedAs(page, html)
      const last = pages.at(-1)?.texts.map(({ text }) => text) ?? []
      // The date is written in the statement's lines, the lease's periods and the closing's
      // gathered sale. A last page without it would hold none of these, only what belongs to the
      // end.
      expect(last.join(' '), `${make.name} of ${count}`).toContain('10/03/2026')
      counts.add(pages.length)
    }
    // Proves that the range really crosses one page break, say from one page to two. If a layout
    // change moves the break out of the range, this fails and the range has to be moved with it.
    expect(counts.size, `${make.name} from ${from} to ${to}`).toBe(2)
  }
})

/**
 * Text that does harm if it is pasted in raw: it closes a cell and a style block, starts a script,
 * and holds both quotes. `$&` would be expanded by a string replacement, and the last character
 * reverses the direction of what follows.
 */
const HOSTILE = `</td></style><script>window.top.broken = 1</script>"'$&\u202e`

/**
 * Every ninth line, from the first on, has the hostile text in its name. Quantities run from 1 to
 * 40 at 12.5 each.
 */
const LINES = Array.from({ length: 40 }, (_, at) =>
  anInvoiceLine({ name: `صنف ${at + 1} ${at % 9 === 0 ? HOSTILE : ''}`, qty: at + 1, unitPrice: 12_500 }),
)

test('an invoice of forty lines stays within its paper, in every layout', async ({ page }) => {
  test.slow()
  // 1 to 40 add up to 820, and 820 at 12.5 is the 10,250 looked for below; the last line alone is
  // 40 at 12.5, or 500.
  const subtotal = LINES.reduce((sum, { qty, unitPrice }) => sum + qty * unitPrice, 0)
  const sale = anInvoice({
    items: LINES,
    subtotal,
    total: subtotal,
    customerName: HOSTILE,
    notes: 'ي'.repeat(2_000),
    customerId: 'c',
    priorBalance: 1_000,
  })
  const invoice = { ...sale, paid: 0, remaining: subtotal, status: 'unpaid', overdue: true } as const
  // The height that each paper is drawn at. The roll gets one long enough for all forty lines.
  const heights = { a5: 210, '58mm': 1_900 } as const
  for (const template of INVOICE_TEMPLATES)
    for (const [paper, height] of Object.entries(heights)) {
      const settings = mergeSettings({ template, merchantName: HOSTILE, terms: HOSTILE, showSignature: true })
      // `Object.entries` widens the keys to plain strings, hence the cast.
      const job = { settings, paper: paper as Paper, copies: 1, target: 'printer' } as const
      const html = await drawn({ ...job, doc: { kind: 'invoice', invoice, payments: [] } }, height)
      const pages = await printedAs(page, html)
      await test.step(`${template} on ${paper}`, () => {
        expectWithinPaper(pages)
        // A precision of -1 accepts a difference of less than 5 mm.
        expect(pages[0]?.height).toBeCloseTo(height, -1)
        // The business's name stands first, and a hamza above its first letter would be cut off.
        expect(Math.min(...(pages[0]?.texts.map(({ line }) => line) ?? []))).toBeGreaterThan(5)
        // The text may be printed, but only escaped; a literal opening tag means that it went in
        // as markup.
        expect(html).not.toContain('<script')
        const numbers = pages.flatMap(({ texts }) => texts.map(({ text }) => text))
        // The last line, and what all of them come to.
        expect(numbers).toEqual(expect.arrayContaining(['500', '10,250']))
      })
    }
})

test('every other document stays within its paper, whatever is written in it', async ({ page }) => {
  test.slow()
  const pad = { enabled: true, imageAssetId: 'scan', safe: { top: 40, right: 20, bottom: 20, left: 12 } }
  // The sample documents take these looks in turn, by their position in the list: even ones the
  // ruled form with large type, odd ones the modern template with stationery.
  const looks = [
    { template: 'form', docTextScale: 1.4 },
    { template: 'modern', stationery: { a4: pad, a5: pad } },
  ] as const
  // The filler ends in ninety letters without a space, so wrapping between words alone cannot keep
  // it within a narrow roll.
  for (const [at, doc] of sampleSheets(`${HOSTILE} ${'ي'.repeat(90)}`, 12).entries()) {
    const settings = mergeSettings({ ...looks[at % 2], merchantName: HOSTILE })
    const html = await drawn({ settings, doc, paper: '58mm', copies: 1, target: 'printer' }, 1_900)
    const pages = await printedAs(page, html)
    await test.step(`${at} ${doc.kind}`, () => {
      expectWithinPaper(pages)
      expect(html).not.toContain('<script')
    })
  }
})
