import { dayHeading } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useFoundGoods } from '@/store/views/products'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { goesToSite, isFoundOn } from './foundGoods'
import { useFormValue } from './heldForm'
import { billDecimals } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

/** Asks whether these goods were on the shelf when it was counted: their bill then adds none to it. */
export function FoundGoodsField({ line, actions }: { line: PurchaseFormLine; actions: LineActions }) {
  const { key, productId, saved } = line
  // One by one: a keystroke on another line draws nothing here.
  const id = useFormValue((form) => form.id)
  const date = useFormValue((form) => form.date)
  const createdAt = useFormValue((form) => form.saved?.createdAt)
  const isForSite = useFormValue(goesToSite)
  const { qty } = boughtOn(line, useFormValue(billDecimals))
  const found = useFoundGoods({ id, date, createdAt }, { productId, qty, foundAt: saved?.foundAt })
  const today = useCurrentDay()
  if (!found || found.isForGood || isForSite) return null
  const isFound = isFoundOn(line, found)
  const day = dayHeading(found.date, today)
  return (
    <SwitchLine
      label="عددتها من قبل"
      hint={
        isFound
          ? `كانت على الرف حين عددته (${day})، فلا تُضاف مرة ثانية.`
          : `وصلت بعد أن عددت الرف (${day})، فتُضاف إلى ما عليه.`
      }
      checked={isFound}
      onChange={(isFound) => actions.change(key, (now) => ({ ...now, isFound }))}
    />
  )
}
