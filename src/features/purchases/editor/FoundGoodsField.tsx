/*
 * Draws beneath a bill line the switch that says whether its goods were among those counted
 * already, and writes the answer to the line's isFound. The bill's id, day and time of creation go
 * to the stock views, which return what was found and which devices are there; isAsked then
 * decides from both, and from whether the goods go to a site, if there is anything to ask.
 */
import { FoundGoodsSwitch } from '@/features/stock/FoundGoodsSwitch'
import { isFoundOn } from '@/features/stock/foundGoods'
import { useDevicesThere, useFoundGoods } from '@/store/views/products'
import { billedOn, goesToSite, isAsked, qtyBilled } from './foundGoods'
import { useFormValue } from './heldForm'
import { billDecimals } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

/** Asks of one line whether its goods had been counted before their bill was typed. */
export function FoundGoodsField({ line, actions }: { line: PurchaseFormLine; actions: LineActions }) {
  const { key } = line
  // One by one: a keystroke on another line draws nothing here.
  const id = useFormValue((form) => form.id)
  const date = useFormValue((form) => form.date)
  const createdAt = useFormValue((form) => form.saved?.createdAt)
  const isForSite = useFormValue(goesToSite)
  const bill = { id, date, createdAt }
  const billed = useFormValue((form) => qtyBilled(line, form))
  const [found] = useFoundGoods(bill, billedOn(line, billed))
  const { qty } = boughtOn(line, useFormValue(billDecimals))
  // The search above takes the quantity that qtyBilled works out from the line and the whole form;
  // this one takes what the line says by itself.
  const there = useDevicesThere(bill, billedOn(line, qty))
  if (!isAsked(found, there, isForSite)) return null
  return (
    <FoundGoodsSwitch
      days={[found.date]}
      name={line.name}
      isFound={isFoundOn(line, found)}
      isOpen={!line.saved && found.isLikely === undefined}
      waits={line.waits}
      onChange={(isFound) => actions.change(key, (now) => ({ ...now, isFound }))}
    />
  )
}
