/*
 * Shows one custody account as a panel row, with its balance at the end and how much was spent out
 * of what came in beneath the title. The title is custodyWords of the account, or the account's
 * own name when that gives null or undefined. A held custody is toned as a warning and another as
 * paid. The same balance also goes to accountActions.
 */
import type { CustodyView } from '@/core/personal/custody'
import { accountIcon } from '@/core/personal/icons'
import { pfFigure } from '@/core/personal/moneyText'
import { custodyWords } from '@/features/personal/accounts/accountWords'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { accountActions } from '@/features/personal/rowActions/accountActions'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Money in trust: whose it is, and how much of it is gone. */
export function CustodyLine({ view: { account, side, spent, inflow, balance } }: { view: CustodyView }) {
  const { c } = useTheme()
  const { id, currency } = account
  return (
    <PanelRow
      recordId={id}
      record={accountActions(account, balance)}
      leading={<PfTile icon={accountIcon(account)} size={40} />}
      title={custodyWords(account) ?? account.name}
      subtitle={`صُرف منه ${pfFigure(spent, currency)} من ${pfFigure(inflow, currency)}`}
      trailing={<PfMoney value={balance} currency={currency} tone={side === 'held' ? c.warn : c.paid} />}
    />
  )
}
