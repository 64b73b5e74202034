import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { mayCostAsPaid, worthBeyond } from '@/core/accounting/typedGoods'
import type { RecordId } from '@/core/records/record'
import { dayHeading, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import { useTypedGoods } from '@/store/views/products'
import { Group } from '@/ui/settings/Group'
import { RestRow, Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'

/** Whoever has typed in his whole shop finds the rest behind a line of its own. */
const SHOWN = 3

type TypedGoodsFieldsProps = {
  /** The expense or the bill as it is typed. */
  purchase: { readonly id: RecordId; readonly date: IsoDay; readonly amount: MoneyAmount }
  /** The goods that it is for, by their moves. Until somebody changes them, those that name it. */
  chosen?: readonly RecordId[]
  onChange: (chosen: readonly RecordId[]) => void
  /** Whether it has paid for nothing else. */
  allTheirs: { readonly value: boolean; readonly onChange: (isSaid: boolean) => void }
}

/** What a purchase has left for goods that are typed in later. */
export const leftForOthers = (left: string) => `يبقى منها ${left} لأصناف أخرى تكتب كميتها بعدها.`

/** Asks which of the goods that were typed in by hand are those that are paid for now. */
export function TypedGoodsFields(props: TypedGoodsFieldsProps) {
  const { manageCatalogue, seeCost } = useCapabilities()
  return manageCatalogue && seeCost ? <Offered {...props} /> : null
}

function Offered({ purchase, chosen: changed, onChange, allTheirs }: TypedGoodsFieldsProps) {
  const offered = useTypedGoods(purchase.id, purchase.date)
  const named = offered.filter(({ isNamed }) => isNamed)
  const chosen = changed ?? named.map(({ move }) => move.id)
  const today = useCurrentDay()
  const written = useMoneyText()
  const [showsAll, setShowsAll] = useState(false)
  if (offered.length === 0) return null
  const goods = offered.filter(({ move }) => chosen.includes(move.id))
  const beyond = purchase.amount > 0 ? worthBeyond(goods, purchase.amount) : 0
  const isAsked = mayCostAsPaid(goods) && beyond !== 0
  const unpaid = isAsked && allTheirs.value ? 0 : beyond
  const shown = showsAll ? offered : offered.slice(0, Math.max(SHOWN, named.length))
  return (
    <View style={styles.fields}>
      <Muted>إن كانت هذه بضاعة كتبت كميتها من قبل فاخترها، كي لا تُحسب قيمتها مرتين.</Muted>
      <Group>
        {shown.map(({ move: { id, date }, product, worth }, at) => (
          <Toggle
            key={id}
            divided={at > 0}
            label={`${product.name}، ${written(worth)}`}
            hint={`كتبتها ${dayHeading(date, today)}`}
            value={chosen.includes(id)}
            onChange={(on) => onChange(on ? [...chosen, id] : chosen.filter((other) => other !== id))}
          />
        ))}
        <RestRow count={offered.length - shown.length} onPress={() => setShowsAll(true)} />
      </Group>
      {isAsked && (
        <Group>
          <Toggle
            label={`${written(purchase.amount)} كلها ثمن ما اخترته`}
            hint={unpaid < 0 ? leftForOthers(written(-unpaid)) : 'تُصحَّح بها تكلفته وربح ما بيع منه.'}
            {...allTheirs}
          />
        </Group>
      )}
      {unpaid > 0 && (
        <Muted>{`قيمة ما اخترته أكثر من المبلغ بمقدار ${written(unpaid)}. راجع الكمية والتكلفة.`}</Muted>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ fields: { gap: 8 } })
