/*
 * Draws the foot of the return form: the total, a sentence on where the money goes, any refusal,
 * and the save button. The draft does the reckoning and the saving; here the total is only split
 * and put into words.
 */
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
  // Of a total of 100 with 30 refunded and 20 of discount taken back, 50 is left for his account.
  const outcome = outcomeOf(draft, total - draft.refund - draft.waivedBack, useMoneyText())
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
  { refund, hasDebt, isUnanswered }: ReturnDraft,
  onAccount: MoneyAmount,
  written: (amount: MoneyAmount) => string,
): string {
  // This comes first because `waivedBack` counts as 0 until he answers, so the split below could
  // still change.
  if (isUnanswered) return 'أجب أولًا عن التسوية، فيُعرف ما يُعاد له.'
  if (refund <= 0 && onAccount <= 0) return 'لم يدفع شيئًا من ثمنها، فلا يُعاد له مال ولا يتغيّر حسابه.'
  // `hasDebt` changes only the wording: the same amount lowers what he owes or adds to his credit.
  const booked = hasDebt ? `يُخصم ${written(onAccount)} من حسابه` : `يُضاف ${written(onAccount)} إلى رصيده`
  if (refund <= 0) return `${booked}، ولا يُعاد له مال الآن.`
  if (onAccount <= 0) return `يُعاد له ${written(refund)} الآن.`
  return `يُعاد له ${written(refund)} الآن، و${booked}.`
}
