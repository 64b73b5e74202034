/** What the page of an account offers to record, each with all that is known already. */
import type { PersonalAccount } from '@/core/personal/accounts'
import { CUSTODY_RETURN } from '@/core/personal/custody'
import { pfIcon } from '@/core/personal/icons'
import { pfField } from '@/core/personal/moneyText'
import type { MoneyAmount } from '@/core/values/money'
import type { TileAction } from '@/features/personal/pieces/ActionTiles'
import { openRecord, type RecordStart } from '@/features/personal/rowActions/openRecord'

const ICONS = {
  in: pfIcon('hand-money'),
  spent: pfIcon('bag-4'),
  back: pfIcon('refresh-circle'),
  move: pfIcon('card-transfer'),
} as const

/**
 * The key picks the icon and also identifies the tile, so one list must not use the same key
 * twice.
 */
function tile(key: keyof typeof ICONS, label: string, start: RecordStart): TileAction {
  return { key, label, icon: ICONS[key], onPress: () => openRecord(start) }
}

export function accountTiles(
  { id, currency, custody }: Pick<PersonalAccount, 'id' | 'currency' | 'custody'>,
  balance: MoneyAmount,
): readonly TileAction[] {
  // The amount to give back never goes below zero: 20_000 left proposes all of it, while -5_000 is
  // raised to 0.
  const spend = { kind: 'expense', account: id } as const
  // All that is left goes back.
  const amount = pfField(Math.max(0, balance), currency)
  // Money held for another comes in as income and goes back as an expense, marked with the custody
  // note and the person as payee.
  if (custody?.side === 'held') {
    const payee = custody.person
    return [
      tile('in', 'استلمت منه', { kind: 'income', account: id, payee }),
      tile('spent', 'صرفت منه', spend),
      tile('back', 'أعدت الباقي', { ...spend, payee, note: CUSTODY_RETURN, amount }),
    ]
  }
  // Money given out is still the user's, so handing it over and getting it back are transfers,
  // into this account and out of it. The account at the other end is left open.
  if (custody) {
    return [
      tile('in', 'أعطيته', { kind: 'transfer', to: id }),
      tile('spent', 'صرف منه', spend),
      tile('back', 'أعاد الباقي', { kind: 'transfer', account: id, amount }),
    ]
  }
  return [
    tile('spent', 'صرفت منه', spend),
    tile('in', 'دخل فيه', { kind: 'income', account: id }),
    tile('move', 'حوّلت منه', { kind: 'transfer', account: id }),
  ]
}
