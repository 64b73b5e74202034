/** Receives the goods of one style by size and colour, at one price or each at its own. */
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { formatMoney, type MoneyAmount, typedDecimals, unitCostText } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { FigureField } from '@/features/catalogue/FigureField'
import { TenderFields } from '@/features/parties/TenderFields'
import { SupplierField } from '@/features/purchases/editor/SupplierField'
import { FoundGoodsSwitch } from '@/features/stock/FoundGoodsSwitch'
import { useCapabilities } from '@/store/team/capabilities'
import { useProducts } from '@/store/views/lists'
import { useSetting, useWords } from '@/store/views/settings'
import { useStyles } from '@/store/views/styles'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { QuietLink } from '@/ui/forms/QuietLink'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { QuantityGrid } from './QuantityGrid'
import { useSizeRun } from './useSizeRun'

/**
 * Shared by the form and by the two pages that can stand in its place, so the heading stays the
 * same while the lists are awaited.
 */
const TITLE = 'استلام بالمقاسات'

/**
 * The gate before the form. `SizeRun` is a component of its own because its hooks need both lists,
 * and hooks can't follow the early returns of this function.
 */
export function SizeRunScreen({ styleId }: { styleId: RecordId | undefined }) {
  const { seeCost } = useCapabilities()
  const { owner } = useWords()
  const list = useStyles()
  const products = useProducts()
  // Comes after all the hooks, since React needs the same hooks in the same order on each render,
  // and before the test of the lists, so that a user without the right needn't wait for them to be
  // told.
  if (!seeCost) {
    const title = 'استلام بالمقاسات لمن يرى التكلفة'
    const body = `يُسجَّل الوارد بسعر الشراء، فهو لمن عنده صلاحية «التكلفة والربح». اطلبها من ${owner}.`
    return <StatePage title={TITLE} empty={{ icon: 'lock', title, body }} />
  }
  // An empty array is truthy and passes, so a shop with no styles yet gets the form with nothing
  // to pick.
  if (!list || !products) return <StatePage title={TITLE} />
  return <SizeRun list={list} products={products} styleId={styleId} />
}

/**
 * Taken from the hook itself, so `Bill` follows a change of what it returns.
 */
type Run = ReturnType<typeof useSizeRun>

/**
 * The lists are no longer optional here, which spares `useSizeRun` the case of lists not yet read.
 * `styleId` may still be missing.
 */
type SizeRunProps = {
  list: readonly ProductStyle[]
  products: readonly Product[]
  styleId: RecordId | undefined
}

/**
 * Lays out what a single `useSizeRun` call holds, so that grid, bill and totals share one form.
 * Until a style is chosen the spreading and the grid are left out, and both ways of finishing stay
 * disabled, as they do at zero pieces.
 */
function SizeRun({ list, products, styleId }: SizeRunProps) {
  const run = useSizeRun(list, products, styleId)
  // `pieces` and `total` are worked out from the typed cells on each render. `form.pieces` is
  // something else: the number typed to be spread, which no longer equals `pieces` once he changes
  // a cell by hand.
  const { form, change, style, cells, pieces, total } = run
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="فاتورة شراء واحدة بسطر لكل مقاس ولون" back />
      <FormScroll contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          <Picker
            label="الصنف"
            placeholder="اختر صنفًا"
            value={style?.id}
            options={list.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={run.chooseStyle}
          />
          {style && (
            <View style={styles.spread}>
              <FigureField
                label="العدد الكلي"
                placeholder="12"
                value={form.pieces}
                onChange={(text) => change({ pieces: text })}
              />
              <Button
                variant="secondary"
                disabled={parseQty(form.pieces) <= 0}
                onPress={run.spread}
                style={styles.half}
              >
                وزّع على المقاسات
              </Button>
            </View>
          )}
        </Card>
        {style && (
          <QuantityGrid
            style={style}
            cells={cells}
            quantities={form.quantities}
            onChange={(quantities) => change({ quantities })}
          />
        )}
        <Bill run={run} />
        <Card style={styles.totals}>
          <View style={styles.total}>
            <Muted>عدد القطع</Muted>
            <Num bold>{pieces}</Num>
          </View>
          <View style={styles.total}>
            <Muted>الإجمالي</Muted>
            <Amount value={total} />
          </View>
        </Card>
        <RefusalNote text={run.error} />
        <Button busy={run.isBusy} disabled={!style || pieces === 0} onPress={run.save}>
          سجّل الوارد
        </Button>
        <QuietLink
          lead="بعملة أخرى، أو عليها شحن وجمارك؟"
          label="أكملها في فاتورة شراء"
          disabled={!style || pieces === 0}
          onPress={run.goOnInBill}
        />
      </FormScroll>
    </Screen>
  )
}

/**
 * The values are those of `form.paidNow`. With a supplier, true saves the whole total as paid and
 * false saves 0.
 */
const PAYMENTS = [
  { value: true, label: 'مدفوعة الآن' },
  { value: false, label: 'على الحساب' },
]

/** What a piece cost, who brought it and when, and how he was paid. */
function Bill({ run: { form, change, tender, lastCosts, foundQuestion } }: { run: Run }) {
  const decimals = useSetting('decimals')
  const written = (cost: MoneyAmount) => formatMoney(cost, typedDecimals(cost, decimals))
  // The distinct last costs, rising. The compare function is needed because a plain sort orders
  // numbers as text, with 10000 before 9000. Costs of 9000, 10000 and 9000 give a `lowest` of 9000
  // and one dearer cost, 10000. With no known cost `lowest` is 0, and the hint below is left out.
  const [lowest = 0, ...dearer] = [...new Set(lastCosts.values())].sort((a, b) => a - b)
  // Undefined where the known costs are all equal or there are none, so a value here means that
  // the sizes differ. `lastCosts` holds only costs above 0, so the truth tests below can't miss
  // one.
  const highest = dearer.at(-1)
  const hint = highest
    ? `آخر تكلفة: من ${written(lowest)} إلى ${written(highest)}. اتركه فارغًا ليُحسب كل مقاس بآخر تكلفة له.`
    : `آخر تكلفة: ${written(lowest)}`
  // The supplier decides what is asked. Without one the goods count as paid now, so the tender
  // fields show whatever `paidNow` holds. With one they show only while `paidNow` is true.
  return (
    <Card style={styles.card}>
      <Field label="سعر القطعة" hint={lowest > 0 && hint}>
        <NumericInput
          placeholder={highest ? 'حسب المقاس' : unitCostText(lowest, decimals)}
          value={form.price}
          onChangeText={(price) => change({ price })}
        />
      </Field>
      <SupplierField
        supplier={form.supplier}
        placeholder="بدون مورّد (مدفوعة الآن)"
        onChoose={(supplier) => change({ supplier })}
        onClear={() => change({ supplier: undefined })}
      />
      {form.supplier && (
        <Segmented options={PAYMENTS} value={form.paidNow} onChange={(paidNow) => change({ paidNow })} />
      )}
      {(!form.supplier || form.paidNow) && <TenderFields label="طريقة الدفع" tender={tender} />}
      <DayField label="التاريخ" value={form.date} onChange={(date) => change({ date })} />
      {foundQuestion && (
        <FoundGoodsSwitch {...foundQuestion} waits={form.waits} onChange={(isFound) => change({ isFound })} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14, paddingHorizontal: 16, paddingBottom: 48 },
  card: { gap: 14 },
  spread: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  half: { flex: 1 },
  totals: { gap: 10 },
  total: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
})
