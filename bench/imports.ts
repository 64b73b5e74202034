/** A shop that kept its books in spreadsheets for nine years, in Chromium: sheets of 50,000 rows, from the file to the books. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import type { Page } from '@playwright/test'

import type { ImportKind } from '@/core/imports/kinds'
import { button } from '../e2e/support/app'
import type { Finding } from './measure'
import { inBuiltApp } from './support/builtApp'

/**
 * Writes a workbook of 50,000 rows for each kind, hands it to the import page of the built app,
 * and times two phases: until the button that applies the plan appears, and from there until the
 * page says it is done. The sheets go through one page in the order of `SHEETS`, so the invoices
 * come last and name customers and products that the two sheets before them brought. Long tasks
 * are gathered in the page and emptied at each reading, which keeps the block of one phase out of
 * the next.
 */
const ROWS = 50_000

type Sheet = {
  readonly kind: ImportKind
  readonly importWithinMs: number
  readonly header: readonly string[]
  readonly row: (at: number) => readonly (string | number)[]
}

const SHEETS: readonly Sheet[] = [
  {
    kind: 'products',
    importWithinMs: 20_000,
    header: ['الاسم', 'الباركود', 'التصنيف', 'سعر البيع', 'سعر الشراء', 'الكمية'],
    // Row 93 gets category 13, price 8, cost 4 and quantity 43. The price runs from 5 to 94, so it
    // stays above the cost.
    row: (at) => [`صنف رقم ${at}`, 6_281_000_000_000 + at, `قسم ${at % 20}`, 5 + (at % 90), 4, at % 50],
  },
  {
    kind: 'customers',
    importWithinMs: 20_000,
    header: ['الاسم', 'الهاتف', 'عليه'],
    // Steps of 37 keep the phones distinct, and the last one, 11,849,963 after the prefix, still
    // has eight digits. Every third row owes something: row 3 owes 103, row 4 nothing.
    row: (at) => [`زبون رقم ${at}`, `09${10_000_000 + at * 37}`, at % 3 ? 0 : 100 + (at % 400)],
  },
  {
    kind: 'invoices',
    importWithinMs: 60_000,
    header: ['رقم الفاتورة', 'التاريخ', 'الزبون', 'الصنف', 'الكمية', 'السعر', 'المدفوع'],
    // One invoice to a row. Row 7 is dated 2022-08-17; months stay within 1 to 9 and days within
    // 10 to 19, so no date is invalid. It sells 3 at 10 and has 10 paid, which leaves part of it
    // owed.
    row: (at) => [
      `${at + 1}`,
      `202${at % 5}-0${1 + (at % 9)}-1${at % 10}`,
      `زبون رقم ${at % 2_000}`,
      `صنف رقم ${at % 500}`,
      1 + (at % 5),
      10,
      at % 4 ? 10 : 0,
    ],
  },
]

/** The longest time for which the page answered nothing. It is noted beside the page's own work. */
function noteBlocks(): void {
  // Playwright sends this function to the page as text, so it may use nothing else from this
  // module. The list goes on `globalThis` for later `evaluate` calls to reach it.
  const blocks: number[] = []
  Object.assign(globalThis, { blocks })
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) blocks.push(duration)
  }).observe({ type: 'longtask' })
}

declare const blocks: number[]

/**
 * `splice(0)` hands over the entries and empties the list in one step. The leading 0 is the answer
 * when there were none; without it `Math.max` would give -Infinity.
 */
const longestBlock = (page: Page) => page.evaluate(() => Math.max(0, ...blocks.splice(0)))

/** On the disk: handed over as bytes, a file would be taken apart in the page itself, and held to its account. */
function writeSheet(folder: string, { kind, header, row }: Sheet): string {
  const book = utils.book_new()
  const rows = [header, ...Array.from({ length: ROWS }, (_, at) => row(at))]
  utils.book_append_sheet(book, utils.aoa_to_sheet(rows.map((cells) => [...cells])), 'ورقة')
  const file = join(folder, `${kind}.xlsx`)
  writeFileSync(file, write(book, { type: 'buffer', bookType: 'xlsx', compression: true }))
  return file
}

async function importing(page: Page, { kind, importWithinMs }: Sheet, file: string): Promise<Finding[]> {
  await page.goto(`/settings/import?kind=${kind}`)
  // Waiting starts before the click, or the event could pass unheard.
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'اختر الملف').click()
  const field = await chooser
  // Lets the work of opening the page die down; the reading after it throws away the blocks noted
  // so far.
  await page.waitForTimeout(2_000)
  await longestBlock(page)

  const apply = page.getByRole('button', { name: /^استورد / })
  const chosenAt = performance.now()
  await field.setFiles(file)
  await apply.waitFor({ timeout: 120_000 })
  const plannedAt = performance.now()
  // Read before the click, so that it holds the first phase alone. This short trip to the page
  // counts towards the import, whose clock is already running.
  const planning = await longestBlock(page)
  await apply.click()
  await page.getByText('اكتمل الاستيراد').waitFor({ timeout: 600_000 })
  const doneAt = performance.now()
  const what = `${kind}, 50,000 rows`
  return [
    { what: `${what}: read and planned`, value: plannedAt - chosenAt, unit: 'ms', atMost: 3_000 },
    { what: `${what}: longest block meanwhile`, value: planning, unit: 'ms', atMost: 50 },
    { what: `${what}: imported`, value: doneAt - plannedAt, unit: 'ms', atMost: importWithinMs },
    { what: `${what}: longest block meanwhile`, value: await longestBlock(page), unit: 'ms', atMost: 50 },
  ]
}

export default async function benchmark(): Promise<Finding[]> {
  const folder = mkdtempSync(join(tmpdir(), 'sheets-'))
  try {
    return await inBuiltApp(async (page) => {
      await page.addInitScript(noteBlocks)
      const findings: Finding[] = []
      // The file is written while the arguments are worked out, before `importing` starts its
      // clock.
      for (const sheet of SHEETS) findings.push(...(await importing(page, sheet, writeSheet(folder, sheet))))
      return findings
    })
  } finally {
    rmSync(folder, { recursive: true })
  }
}
