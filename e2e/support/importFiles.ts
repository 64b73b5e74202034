/** Spreadsheets as shops keep them, made for a test. */
import { utils, write } from '@e965/xlsx'

type File = { readonly name: string; readonly mimeType: string; readonly buffer: Buffer }

const inEasternDigits = (text: string) =>
  text.replace(/\d/g, (digit) => String.fromCharCode(0x660 + Number(digit)))

/**
 * A stock list of nine years: a heading that no program knows, prices in Arabic digits, a formula for the cost, an
 * empty row after every hundredth, and every 250th product once more with another price.
 */
export function stockList(count: number): File {
  const rows: unknown[][] = [['المعروض', 'الباركود', 'القسم', 'سعر البيع', 'التكلفة', 'الكمية']]
  for (let at = 0; at < count; at++) {
    const product = at % 250 === 249 ? at - 1 : at
    const price = 2 + (at % 90) / 4
    rows.push([
      nameAt(product),
      6_281_000_000_000 + product,
      `قسم ${at % 12}`,
      inEasternDigits(String(price)).replace('.', '٫'),
      { t: 'n', v: price * 0.8, f: `D${rows.length + 1}*0.8` },
      at % 40,
    ])
    if (at % 100 === 99) rows.push([])
  }
  const book = utils.book_new()
  utils.book_append_sheet(book, utils.aoa_to_sheet([['دفتر المخزن']]), 'غلاف')
  utils.book_append_sheet(book, utils.aoa_to_sheet(rows), 'المخزن')
  return {
    name: 'مخزن المحل.xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    buffer: write(book, { type: 'buffer', bookType: 'xlsx', compression: true }),
  }
}

export const nameAt = (at: number) => `صنف رقم ${at}`

/** As an older program writes it: one byte for each letter, and semicolons, since its commas are decimal points. */
export function oldAccounts(rows: readonly (readonly string[])[]): File {
  const decoder = new TextDecoder('windows-1256')
  const byteOf = new Map(
    Array.from({ length: 256 }, (_, byte) => [decoder.decode(Uint8Array.of(byte)), byte]),
  )
  const text = rows.map((cells) => cells.join(';')).join('\r\n')
  return {
    name: 'حسابات.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(Array.from(text, (letter) => byteOf.get(letter) ?? 63)),
  }
}
