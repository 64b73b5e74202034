/** The products that were sold without a cost. One that is written here reaches their past sales too. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { PAST_INVOICE } from '@/core/reports/costBackfill'
import type { CostCoverage } from '@/core/reports/costCoverage'
import { isEstimate, sharePercent, typedNote } from '@/core/reports/profitNotes'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { alertNotApplied, changeOfPast } from './askForPastSales'
import { CostRow } from './CostRow'
import { type CostFixDone, type CostFixRow, type CostTarget, useCostFixes } from './useCostFixes'
import { type Uncosted, useUncosted } from './useUncosted'

/**
 * The prefix keeps the key of a finished row apart from that of an open row for the same product:
 * `done rice` beside `rice`.
 */
const keyOf = (row: CostFixRow<Uncosted>) =>
  row.kind === 'item' ? row.item.productId : `done ${row.done.productId}`

const kindOf = ({ kind }: CostFixRow<Uncosted>) => kind

const TITLE = 'أضف التكلفة'

export function CostFixes() {
  return (
    <Gated can={['seeReports', 'seeCost']} title={TITLE}>
      <MissingCosts />
    </Gated>
  )
}

/**
 * Lists the uncosted products together with those just finished, and sends each write through
 * `fixes.run`. Saving a cost for later sales happens at once. Anything that changes past sales
 * goes through a question first, since it alters the profit of days gone by.
 */
function MissingCosts() {
  const uncosted = useUncosted()
  const fixes = useCostFixes()
  const written = useMoneyText()
  const closedThrough = useSetting('booksClosedThrough')

  // Cancelling has no handler, so nothing is written unless the second button is pressed.
  const ask = (title: string, message: string, confirm: string, onConfirm: () => void) =>
    showAlert({
      title,
      message,
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: confirm, onPress: onConfirm },
      ],
    })

  // Passes no `apply`, so past sales keep what they have. A refusal ends in an alert here and the
  // promise still resolves, so the row that calls this has nothing to catch.
  const save = async (item: Uncosted, cost: MoneyAmount) => {
    try {
      await fixes.run(targetOf(item), { save: cost })
    } catch (error) {
      alertRefusal(error, 'تعذّر الحفظ', 'تعذّر الحفظ، حاول مجددًا.')
    }
  }

  /** One after another. The first that fails stops the rest, and those before it stay done. */
  const apply = async (
    items: readonly Uncosted[],
    costOf: (item: Uncosted) => MoneyAmount,
    isNew = false,
  ) => {
    try {
      // Each run is awaited before the next one starts. If the second of three products fails, the
      // first keeps its new cost and the third is not tried.
      for (const item of items) {
        const cost = costOf(item)
        // A new cost is stored with the product and applied in the same run. One that the product
        // has already is only applied, and `save` stays undefined so that the product is not
        // written again.
        await fixes.run(targetOf(item), { save: isNew ? cost : undefined, apply: cost })
      }
    } catch (error) {
      alertNotApplied(error)
    }
  }

  // Asks before a single product's cost reaches its past sales. `isNew` picks the wording and also
  // goes on to `apply`, so that what the question promises, saving or not, is what is done. The
  // cost is fixed when the question opens.
  const askForOne = (item: Uncosted, cost: MoneyAmount, isNew: boolean) => {
    const { past } = item
    const { name } = targetOf(item)
    const reach = counted(past.documents, PAST_INVOICE)
    ask(
      isNew
        ? `حفظ تكلفة ${written(cost)} وتطبيقها على ${reach}؟`
        : `تطبيق تكلفة ${written(cost)} على ${reach}؟`,
      `${changeOfPast(name, past)}${costOfItsTime([item])}`,
      isNew ? 'احفظ وطبّق' : 'طبّق التكلفة',
      () => apply([item], () => cost, isNew),
    )
  }

  // Asks once for the whole list and then applies to each product the cost it has already, saving
  // none. It expects products with a cost above 0, which is what Intro hands it: costNow would
  // give 0 for the others.
  const askForAll = (items: readonly Uncosted[]) => {
    const reach = counted(
      sumOf(items, ({ past }) => past.documents),
      PAST_INVOICE,
    )
    // Stays empty if no books were closed, so the message speaks of a closed period only where
    // there is one.
    const closed = closedThrough ? '، والفترة المقفلة تبقى دون تغيير' : ''
    ask(
      `تطبيق تكلفة ${counted(items.length, NOUNS.product)} على ${reach}؟`,
      `تُكتب تكلفة كل صنف المحفوظة على أسطره التي بيعت بلا تكلفة، فيتغيّر ربح تلك الأيام في التقارير وقائمة الدخل. الأسطر التي لها تكلفة تبقى كما هي${closed}.${costOfItsTime(items)}`,
      'طبّق التكاليف',
      () => apply(items, costNow),
    )
  }

  // While the products are loading, `uncosted` is undefined. The list then gets undefined rather
  // than an empty array, which would mean that nothing is left to do, and spreading it gives Intro
  // no coverage and no items.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="أصناف بيعت بلا تكلفة مسجّلة" back />
      <RecordList
        rows={uncosted && fixes.rows(uncosted.items)}
        keyOf={keyOf}
        kindOf={kindOf}
        hasFields
        head={
          <View style={styles.head}>
            <Intro {...uncosted} isBusy={fixes.anyBusy} onApplyAll={askForAll} />
          </View>
        }
        empty={
          <EmptyState
            icon="tick"
            {...allCosted(uncosted?.coverage.typed ?? 0, written)}
            action="الأصناف"
            onAction={() => router.push('/products')}
          />
        }
      >
        {(row) => (
          <View style={styles.row}>
            {row.kind === 'done' ? (
              <DoneRow {...row.done} />
            ) : (
              <CostRow
                item={row.item}
                isBusy={fixes.isBusy(row.item.productId)}
                onSave={(cost) => save(row.item, cost)}
                onApply={(cost, isNew) => askForOne(row.item, cost, isNew)}
              />
            )}
          </View>
        )}
      </RecordList>
    </Screen>
  )
}

/** By the name that the product has now. Its saving writes that name, too, and the sales may know an older one. */
const targetOf = ({ productId, index, name, product }: Uncosted): CostTarget => ({
  productId,
  index,
  name: product?.name ?? name,
})

/** Counted goods may have left their shelf at another cost than today's. */
const costOfItsTime = (items: readonly Uncosted[]) =>
  items.some(({ product }) => product?.isCounted && product.cost > 0)
    ? ' وما كانت له تكلفة أخرى وقت بيعه يأخذ تلك التكلفة.'
    : ''

/** What was sold without naming a product has no row here, and may have cost something all the same. */
const allCosted = (typed: MoneyAmount, written: (amount: MoneyAmount) => string) =>
  typed > 0
    ? {
        title: 'لا أصناف تنتظر تكلفة',
        body: `في المبيعات ${written(typed)} لا تُعرف تكلفتها، فحُسبت كلها ربحًا.`,
      }
    : { title: 'كل الأصناف المبيعة لها تكلفة', body: 'الربح في التقارير محسوب على كل المبيعات.' }

/**
 * Gives 0 both for a sale whose product is not found and for a product without a cost. A test for
 * more than 0 leaves out the two alike.
 */
const costNow = ({ product }: Uncosted) => product?.cost ?? 0

/**
 * Coverage and items are optional because the page spreads them from a result that may not be
 * there yet. `isBusy` is about any fix on the page, not one product.
 */
type IntroProps = {
  coverage?: CostCoverage
  items?: readonly Uncosted[]
  isBusy: boolean
  onApplyAll: (items: readonly Uncosted[]) => void
}

/**
 * Explains the page, says how much of the sales the profit covers, and offers to apply all saved
 * costs at once. That the profit covers everything is said only when coverage has come and no
 * items are left, so it doesn't flash up during loading.
 */
function Intro({ coverage, items = [], isBusy, onApplyAll }: IntroProps) {
  const written = useMoneyText()
  const { manageCatalogue } = useCapabilities()
  // Ready is a product with a saved cost and past sales to take it, for a user who may manage the
  // catalogue. With costs of 500, 0 and 200 and past invoices of 2, 4 and 0, only the first is.
  // The button needs at least two, as a single product is applied from its own row.
  const ready = manageCatalogue ? items.filter((item) => costNow(item) > 0 && item.past.documents > 0) : []
  const typed = coverage && typedNote(coverage, written)
  return (
    <Card style={styles.intro}>
      <Text size={14}>
        الصنف الذي يُباع بلا سعر شراء لا يُعرف ربحه، فلا يدخل في الربح في التقارير. اكتب تكلفة كل صنف هنا، فتُحسب
        بها كل مبيعاته القادمة، وتُطبَّق على مبيعاته السابقة التي بلا تكلفة. وما لا يكلّفك شيئًا فاكتب له 0.
      </Text>
      {coverage && isEstimate(coverage) ? (
        <Muted>
          {`من كل المبيعات: الربح محسوب على ${sharePercent(coverage.share)}، و${written(coverage.missing)} بلا تكلفة.`}
        </Muted>
      ) : (
        coverage && items.length === 0 && <Muted>الربح محسوب الآن على كل المبيعات.</Muted>
      )}
      {typed && <Muted>{`${typed} أضف هذه الأصناف إلى الأصناف بتكلفتها لتُحسب بدقة.`}</Muted>}
      {ready.length > 1 && (
        <Button variant="secondary" disabled={isBusy} onPress={() => onApplyAll(ready)}>
          {`طبّق على كل الأصناف التي لها تكلفة (${counted(
            sumOf(ready, ({ past }) => past.documents),
            NOUNS.invoice,
          )})`}
        </Button>
      )}
    </Card>
  )
}

/**
 * Tells what a finished fix has reached. With 3 documents and 2 locked it names both, the locked
 * ones as left unchanged. With 0 documents it says only that the cost was saved, and still adds
 * the locked ones if there are any.
 */
function DoneRow({ name, documents, locked }: CostFixDone) {
  const { c } = useTheme()
  const rest = locked > 0 ? `، وبقيت ${counted(locked, NOUNS.invoice)} في فترة مقفلة كما هي` : ''
  const what = documents > 0 ? `تم، طُبّقت التكلفة على ${counted(documents, NOUNS.invoice)}` : 'تم حفظ التكلفة'
  return (
    <Card style={styles.done} aria-live="polite">
      <FlatIcon name="check-circle" size={20} color={c.paid} />
      <Text grow size={14}>
        {`${name}: ${what}${rest}.`}
      </Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 10 },
  intro: { gap: 10 },
  row: { paddingBottom: 10 },
  done: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
