/*
 * Shows the questions that useBoughtGoods raises when a product's quantity or cost is edited, and
 * passes the answers back to it. Quantity comes first: whether the earlier count was mistyped,
 * then, for a raise, which recorded purchase paid for it. A doubtful earlier cost is asked about
 * last. The answers all live in the one bought object, and only the unfolding of the purchase list
 * is kept here.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { PurchaseOffered } from '@/core/accounting/firstGoods'
import { byId } from '@/core/records/lists'
import { dayHeading } from '@/core/values/days'
import { leftForOthers } from '@/features/catalogue/TypedGoodsFields'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useHasModule } from '@/store/views/settings'
import { Revealed } from '@/ui/flow/Revealed'
import { RestRow, Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import type { BoughtGoods } from './useBoughtGoods'

/**
 * How many purchases are listed before the rest are asked for.
 */
const SHOWN = 3

/** Asks what the books should make of goods that are more now than was typed last, or fewer, or cost something else. */
export function BoughtGoodsFields({ bought }: { bought: BoughtGoods }) {
  // costInDoubt is compared with undefined, not tested for truth, so an earlier cost of 0 is asked
  // about too.
  const { costInDoubt, answer, setCostMistyped } = bought
  const written = useMoneyText()
  return (
    <>
      <QuantityFields {...bought} />
      {costInDoubt !== undefined && (
        <Revealed key="cost">
          <Toggle
            divided
            label={`التكلفة السابقة (${written(costInDoubt)}) كُتبت خطأ`}
            hint="المكتوب الآن هو تكلفة الكمية التي كُتبت معها. يُصحَّح بها المتوسط وربح ما بيع."
            value={answer.isCostMistyped}
            onChange={setCostMistyped}
          />
        </Revealed>
      )}
    </>
  )
}

function QuantityFields(bought: BoughtGoods) {
  // The two questions are independent. A lower count can only bring up the first. For a raise the
  // purchases follow, but once it is put down to a mistyped count they stay only if there are some
  // to choose from.
  const { isRaised, mayBeMistyped, wasLeftEmpty, answer, setMistyped, offered } = bought
  return (
    <>
      {mayBeMistyped && (
        <Revealed key="mistyped">
          <Toggle
            divided
            label={wasLeftEmpty ? 'الزيادة كانت موجودة من قبل' : 'الكمية السابقة كُتبت خطأ'}
            hint={
              isRaised
                ? 'لم تصل بضاعة جديدة، فلا تُحسب الزيادة ربحًا.'
                : 'لم ينقص من البضاعة شيء، فلا تُحسب خسارة.'
            }
            value={answer.isMistyped}
            onChange={setMistyped}
          />
        </Revealed>
      )}
      {isRaised && (!answer.isMistyped || offered.length > 0) && (
        <Revealed key="bought">
          <PurchaseOfRaise {...bought} />
        </Revealed>
      )}
    </>
  )
}

/**
 * One purchase at most is chosen: a row is on when its id equals chosen, so picking another moves
 * the choice, and switching the row off passes undefined. The sign of unpaid decides the words
 * below the rows: at -5 the purchase has 5 left for other goods, at 5 the added goods are worth 5
 * more than it has left.
 */
function PurchaseOfRaise(bought: BoughtGoods) {
  const { isMade, offered, chosen, choose, unpaid, allTheirs, setAllTheirs } = bought
  const written = useMoneyText()
  const [showsAll, setShowsAll] = useState(false)
  // Names the page where a missing purchase is to be entered: bills if that module is on, expenses
  // otherwise.
  const page = useHasModule('purchases') ? '«فواتير الشراء»' : '«المصروفات»'
  // Of five offers three are shown and the last row counts 2. Pressing it shows all five and
  // brings the count to 0.
  const shown = showsAll ? offered : offered.slice(0, SHOWN)
  return (
    <>
      {isMade && (
        <View style={styles.hint}>
          <Muted>ما صنعته سجّله بزر «إنتاج»، كي تُخصم مكوناته من المخزون.</Muted>
        </View>
      )}
      {(!isMade || offered.length > 0) && (
        <View style={styles.hint}>
          <Muted>
            {offered.length > 0
              ? `إن سجّلت ثمن الزيادة من قبل فاختره، كي لا تُحسب قيمتها مرتين. وما لم تسجّله أدخله في ${page}.`
              : `ما اشتريته سجّله في ${page}، كي لا تُحسب قيمته مرتين.`}
          </Muted>
        </View>
      )}
      {shown.map((offer) => (
        <PurchaseToggle
          key={offer.purchase.id}
          {...offer}
          value={offer.purchase.id === chosen}
          onChange={(on) => choose(on ? offer.purchase.id : undefined)}
        />
      ))}
      <RestRow count={offered.length - shown.length} onPress={() => setShowsAll(true)} />
      {allTheirs && (
        <Toggle
          divided
          label={`${written(allTheirs.left)} كلها ثمن هذه الزيادة`}
          hint={
            unpaid < 0
              ? leftForOthers(written(-unpaid))
              : `تكلفة الواحدة منها ${written(allTheirs.paidForOne)}.`
          }
          value={allTheirs.isSaid}
          onChange={setAllTheirs}
        />
      )}
      {unpaid > 0 && (
        <View style={styles.hint}>
          <Muted>
            {`قيمة الزيادة أكثر مما بقي منه بمبلغ ${written(unpaid)}. إن اشتريتها على مرتين فزد الكمية على مرتين.`}
          </Muted>
        </View>
      )}
    </>
  )
}

type PurchaseToggleProps = PurchaseOffered & { value: boolean; onChange: (on: boolean) => void }

/**
 * What remains in toggle is just value and onChange, which go to the row unchanged.
 */
function PurchaseToggle({ purchase, left, ofNewProducts, ...toggle }: PurchaseToggleProps) {
  const written = useMoneyText()
  const suppliers = useSuppliers()
  const day = dayHeading(purchase.date, useCurrentDay())
  // A purchase with a party is called a bill and named by its supplier, or by a general word if he
  // is not found. One without is called an expense.
  const source =
    'party' in purchase ? `فاتورة ${byId(suppliers).get(purchase.partyId)?.name ?? 'المورّد'}` : 'مصروف'
  // Said only once part is used up: with 40 left of 100 it names the 40, with all 100 left it is
  // false and drops out of the hint.
  const rest = left < purchase.amount && `بقي منها ${written(left)}`
  // Once it is chosen, the rows below tell what it pays for.
  const taken =
    !toggle.value && ofNewProducts > 0 && `يُحسب ${written(ofNewProducts)} منها لأصناف جديدة أضفتها`
  // The hint joins the parts that apply. With none of them it becomes undefined instead of an
  // empty text.
  return (
    <Toggle
      divided
      label={`${source} ${day}، ${written(purchase.amount)}`}
      hint={[purchase.note, rest, taken].filter(Boolean).join('، ') || undefined}
      {...toggle}
    />
  )
}

const styles = StyleSheet.create({ hint: { paddingHorizontal: 16, paddingBottom: 16 } })
