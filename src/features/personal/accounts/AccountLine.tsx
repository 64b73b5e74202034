import type { PersonalAccount } from '@/core/personal/accounts'
import { accountIcon } from '@/core/personal/icons'
import type { MoneyAmount } from '@/core/values/money'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { accountActions } from '@/features/personal/rowActions/accountActions'
import { PanelRow } from '@/ui/panels/PanelRow'

type AccountLineProps = { account: PersonalAccount; balance: MoneyAmount; subtitle?: string; tone: string }

/** An account in a list, with what it holds. An overdrawn one is shown by its colour, and not by a sign. */
export function AccountLine({ account, balance, subtitle, tone }: AccountLineProps) {
  return (
    <PanelRow
      recordId={account.id}
      record={accountActions(account, balance)}
      leading={<PfTile icon={accountIcon(account)} size={42} />}
      title={account.name}
      subtitle={subtitle}
      trailing={<PfMoney value={Math.abs(balance)} currency={account.currency} tone={tone} />}
    />
  )
}
