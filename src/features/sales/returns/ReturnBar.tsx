import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SumLine } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import type { ReturnDraft } from './useReturnDraft'

/** Always in view: what the return is worth, and what saving it will do with that money. */
export function ReturnBar({ draft }: { draft: ReturnDraft }) {
  const { total } = draft.totals
  const outcome = outcomeOf(total, draft.refund, useMoneyText())
  return (
    <FormBar>
      <SumLine label="قيمة الراجع" amount={total} />
      <Muted aria-live="polite">{draft.hasGoods ? outcome : 'اختر ما يرجع من الأصناف.'}</Muted>
      <RefusalNote text={draft.error} />
      <Button busy={draft.isBusy} disabled={!draft.hasGoods} onPress={draft.save}>
        حفظ الراجع
      </Button>
    </FormBar>
  )
}

function outcomeOf(
  total: MoneyAmount,
  refund: MoneyAmount,
  written: (amount: MoneyAmount) => string,
): string {
  if (refund <= 0) return `يُخصم ${written(total)} من حسابه، ولا يُعاد له مال الآن.`
  if (refund >= total) return `يُعاد له ${written(refund)} الآن.`
  return `يُعاد له ${written(refund)} الآن، ويُخصم ${written(total - refund)} من حسابه.`
}
