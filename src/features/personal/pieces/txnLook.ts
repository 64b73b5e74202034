/** How a record of the personal space looks in a list: its picture, and which way its money went. */
import type { PersonalCategory } from '@/core/personal/categories'
import { categoryIcon, iconForName, pfIcon } from '@/core/personal/icons'
import { INFLOW, type PersonalTxn, type PfTxnFields, type PfTxnKind } from '@/core/personal/transactions'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { TileIcon } from './PfTile'

/** "move" is a transfer that is seen from neither of its accounts. */
export type TxnDirection = 'in' | 'out' | 'move'

export function txnDirection(
  { kind, toAccountId }: Pick<PfTxnFields, 'kind' | 'toAccountId'>,
  from?: RecordId,
): TxnDirection {
  if (kind !== 'transfer') return INFLOW.has(kind) ? 'in' : 'out'
  if (!from) return 'move'
  return from === toAccountId ? 'in' : 'out'
}

export const ICON_OF_KIND: Readonly<Record<Exclude<PfTxnKind, 'expense' | 'income'>, TileIcon>> = {
  transfer: { id: 'card-transfer', hue: 'sky' },
  lend: { id: 'user-hand-up', hue: 'pink' },
  collect: { id: 'hand-money', hue: 'teal' },
  borrow: { id: 'hand-shake', hue: 'indigo' },
  repay: { id: 'card-send', hue: 'indigo' },
}

/** That of its category. The rest of a price looks like the purchase that it pays for. */
export function txnIcon(
  txn: PfTxnFields,
  categories: Rows<PersonalCategory>,
  txns?: Rows<PersonalTxn>,
): TileIcon {
  const purchase = txn.restOf ? byId(txns).get(txn.restOf) : undefined
  const categoryId = purchase?.categoryId ?? txn.categoryId
  const category = categoryId ? byId(categories).get(categoryId) : undefined
  if (category) return categoryIcon(category)

  const { kind, payee = '' } = txn
  if (kind === 'expense' || kind === 'income')
    return pfIcon(iconForName(payee) ?? (kind === 'income' ? 'hand-money' : 'bag-4'))
  return ICON_OF_KIND[kind]
}
