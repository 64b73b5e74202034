/*
 * Shows one purchase that is still partly unpaid. The amount left stands at the end, and the
 * subtitle tells what was paid out of the price, followed by when the rest is due if there are
 * words for it. The books are needed in full, because the title, the icon and the actions look up
 * accounts, categories or other transactions.
 */
import { pfFigure } from '@/core/personal/moneyText'
import { type PriceRest, restDueWords } from '@/core/personal/rests'
import { txnTitle } from '@/core/personal/transactions'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { txnIcon } from '@/features/personal/pieces/txnLook'
import { txnActions } from '@/features/personal/rowActions/txnActions'
import type { PersonalBooks } from '@/store/views/personal'
import { PanelRow } from '@/ui/panels/PanelRow'

type RestLineProps = { rest: PriceRest; books: PersonalBooks }

/** A purchase of which the price is not wholly paid. */
export function RestLine({ rest: { txn, paid, price, left }, books }: RestLineProps) {
  const { pfAccounts: accounts, pfCategories: categories, pfTxns: txns } = books
  // All figures of the row are written in the currency of the purchase itself, not in the home
  // currency.
  const figure = (amount: number) => pfFigure(amount, txn.currency)
  return (
    <PanelRow
      recordId={txn.id}
      record={txnActions(txn, { accounts, categories, txns })}
      leading={<PfTile icon={txnIcon(txn, categories)} size={40} />}
      title={txnTitle(txn, { accounts, categories })}
      subtitle={[`دفعت ${figure(paid)} من ${figure(price)}`, restDueWords(txn)].filter(Boolean).join(' · ')}
      subtitleLines={2}
      trailing={<PfMoney value={left} currency={txn.currency} />}
    />
  )
}
