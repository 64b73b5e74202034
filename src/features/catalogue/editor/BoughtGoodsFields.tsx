import { StyleSheet, View } from 'react-native'

import type { PurchaseOffered } from '@/core/accounting/boughtByAmount'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { dayHeading } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { Revealed } from '@/ui/flow/Revealed'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import type { BoughtGoods } from './useBoughtGoods'

/** Asks what the books should make of goods that are more now than was typed last, or fewer. */
export function BoughtGoodsFields({ bought }: { bought: BoughtGoods }) {
  const { isRaised, offered, mistyped, boughtBy, unpaid, choose } = bought
  const written = useMoneyText()
  const toggle = (id: RecordId) => ({
    value: id === boughtBy,
    onChange: (on: boolean) => choose(on ? id : undefined),
  })
  if (mistyped)
    return (
      <Revealed key="mistyped">
        <Toggle
          divided
          label="الكمية السابقة كُتبت خطأ"
          hint="لم ينقص من البضاعة شيء، فلا تُحسب خسارة."
          {...toggle(mistyped)}
        />
      </Revealed>
    )
  if (!isRaised) return null
  return (
    <Revealed key="bought">
      <View style={styles.hint}>
        <Muted>
          {offered.length > 0
            ? 'إن سجّلت ثمن الزيادة من قبل فاختره، كي لا تُحسب قيمتها مرتين. وما لم تسجّله أدخله من الوارد.'
            : 'ما اشتريته سجّله من الوارد، كي لا تُحسب قيمته مرتين.'}
        </Muted>
      </View>
      {offered.map((offer) => (
        <PurchaseToggle key={offer.purchase.id} {...offer} {...toggle(offer.purchase.id)} />
      ))}
      {unpaid > 0 && (
        <View style={styles.hint}>
          <Muted>
            {`قيمة الزيادة أكثر مما بقي منه بمبلغ ${written(unpaid)}. إن اشتريتها على مرتين فزد الكمية على مرتين.`}
          </Muted>
        </View>
      )}
    </Revealed>
  )
}

type PurchaseToggleProps = PurchaseOffered & { value: boolean; onChange: (on: boolean) => void }

function PurchaseToggle({ purchase, left, ...toggle }: PurchaseToggleProps) {
  const written = useMoneyText()
  const suppliers = useSuppliers()
  const day = dayHeading(purchase.date, useCurrentDay())
  const source =
    'party' in purchase ? `فاتورة ${byId(suppliers).get(purchase.partyId)?.name ?? 'المورّد'}` : 'مصروف'
  const rest = left < purchase.amount ? `بقي منها ${written(left)}` : undefined
  return (
    <Toggle
      divided
      label={`${source} ${day}، ${written(purchase.amount)}`}
      hint={[purchase.note, rest].filter(Boolean).join('، ') || undefined}
      {...toggle}
    />
  )
}

const styles = StyleSheet.create({ hint: { paddingHorizontal: 16, paddingBottom: 16 } })
