/** Files of the import page that belong to a move from an older system. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { isOpeningOfProducts } from '@/books/frame/worthOfGoods'
import { goodsOfOpening } from '@/core/accounting/firstGoods'
import type { PartyImportOptions } from '@/core/imports/partyWrites'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { markMigrationStep, migrationMark } from './moveRecord'
import { setMigrationStock } from './startOfBooks'

/**
 * They carry the move's batch, and their balances are those of the day on which the books begin. The value of the goods
 * is written after them: in a closed period it would be refused with the goods on the shelves already.
 */
export async function moveImportOptions(
  fileName: string,
  bringsGoods = false,
): Promise<Required<PartyImportOptions>> {
  if (bringsGoods && isOpeningOfProducts())
    await assertPeriodOpen(getData().settings?.opening?.date || isoDay())
  const mark = await migrationMark(fileName)
  return { mark, openingDate: getData().settings?.opening?.date || isoDay() }
}

/**
 * The goods that came with the products are what the shelves held, unless somebody has typed in another value. Where
 * nobody has written any down, the opening figures follow them by themselves.
 */
export async function finishMoveImport(step: 'products' | 'customers' | 'suppliers'): Promise<void> {
  const isWritten = tellsOfGoods(getData().settings?.opening)
  if (step === 'products' && isWritten && isOpeningOfProducts())
    await setMigrationStock(goodsOfOpening(getData()))
  else await markMigrationStep(step)
}
