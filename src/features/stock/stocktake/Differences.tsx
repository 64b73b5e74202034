/*
 * Compares the counted shelves with the books and saves the count once it is approved. The typed
 * counts and the current stock moves give two results: rows, from which the variances on screen
 * are worked out, and lines, which are what is saved. Both come from the same inputs, so the page
 * and the approval speak of the same figures. Whether amounts of money appear, on the cards and in
 * the totals, hangs on one capability.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveCount } from '@/books/stock/adjustments'
import { type Product, roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { byId, type Rows } from '@/core/records/lists'
import { type CountVariance, countValue, countVariances } from '@/core/stock/stocktake'
import { isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useOthersShifts } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { Caution } from '@/ui/notices/Caution'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Labelled, SumLine } from '@/ui/panels/figures'
import { RecordList } from '@/ui/rows/RecordList'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Counts, countLines, countRows } from './counts'

type DifferencesProps = {
  tracked: Rows<Product>
  counts: Counts
  onBack: () => void
  onSaved: () => void
}

/** Where the shelf and the books differ, and the approval that brings the books into line. */
export function Differences({ tracked, counts, onBack, onSaved }: DifferencesProps) {
  // Holds both buttons back while a save is running, so that nobody goes back to change counts
  // that are on their way into the books.
  const { isBusy, run } = useOneAtATime()
  const { seeCost } = useCapabilities()
  const moves = useData(({ stockMoves }) => stockMoves)
  // Worked out again whenever the stock moves change, so a sale that comes in while this page is
  // open still shifts what the books expect.
  const variances = useMemo(() => countVariances(countRows(tracked, counts, moves)), [tracked, counts, moves])
  // Saves a line for every counted product, also for those that match and have no card here. The
  // refusal handler is the second argument of then, so it answers for a failed save alone and not
  // for an error thrown by onSaved. After a refusal onSaved is not called, and the counts stay as
  // they were.
  const approve = () =>
    run(() =>
      saveCount(countLines(tracked, counts, moves), isoDay(), 'جرد').then(onSaved, (error) =>
        alertRefusal(error, 'تعذّر حفظ الجرد', 'تعذّر حفظ الجرد. حاول مجددًا.'),
      ),
    )

  return (
    <>
      <View style={styles.list}>
        <RecordList
          rows={variances}
          keyOf={({ productId }) => productId}
          head={variances.length > 0 ? <Heading /> : undefined}
          foot={seeCost ? <Totals variances={variances} /> : undefined}
          empty={<AllMatches />}
        >
          {(variance) => (
            <VarianceCard
              variance={variance}
              product={byId(tracked).get(variance.productId)}
              inMoney={seeCost}
            />
          )}
        </RecordList>
      </View>
      <FormBar>
        <Button disabled={isBusy} onPress={approve}>
          {isBusy ? 'جارٍ الحفظ…' : 'اعتمد الجرد'}
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onBack}>
          رجوع للعدّ
        </Button>
      </FormBar>
    </>
  )
}

/**
 * Drawn only when there are differences, so the warning about an open shift does not appear over a
 * list where everything matches.
 */
function Heading() {
  return (
    <View style={[styles.inset, styles.heading]}>
      <UnsentSales />
      <SectionTitle>الفروقات</SectionTitle>
    </View>
  )
}

/** What is still on its way looks like a loss until it is there. The count then corrects itself. */
function UnsentSales() {
  // Names the first of the others' open shifts, even if there are several. One is reason enough
  // for caution.
  const shift = useOthersShifts()?.[0]
  if (!shift) return null
  return (
    <Caution>
      {`وردية ${shift.openedByName ?? 'بائع آخر'} مفتوحة. إن كان هاتفه بلا إنترنت فمبيعاته لم تصل بعد، وتظهر هنا عجزًا. يُصحَّح الجرد وحده حين تصل.`}
    </Caution>
  )
}

/**
 * Takes the place of the cards when no counted product differs. The approval stays available below
 * it, because a count that matches can be saved as well.
 */
function AllMatches() {
  const { c } = useTheme()
  return (
    <Card>
      <Text bold size={17} tone={c.paid}>
        مطابق
      </Text>
      <Muted>كل ما عُدّ يطابق الدفتر.</Muted>
    </Card>
  )
}

type VarianceCardProps = { variance: CountVariance; product: Product | undefined; inMoney: boolean }

/**
 * Sets the books, the count and their difference side by side. Without the right to see costs, the
 * third cell tells the difference as a quantity instead of money.
 */
function VarianceCard({ variance, product, inMoney }: VarianceCardProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { name, expected, counted, delta, value } = variance
  // The word and the colour carry the direction, which is why the third cell prints its figure
  // without a sign: a delta of -3 reads as a shortage of 3.
  const [word, tone] = delta < 0 ? ['عجز', c.debt] : ['زيادة', c.paid]
  // The line is drawn at the start edge, so it falls between two cells in a right-to-left layout
  // too. The first cell goes without.
  const divided = [styles.cell, styles.divided, { borderColor: c.ruleSoft }]
  return (
    <Card style={styles.card}>
      <Text bold numberOfLines={2}>
        {name}
      </Text>
      <View style={[styles.strip, { borderColor: c.ruleSoft }]}>
        <View style={styles.cell}>
          <Counted label="الدفتر" qty={expected} product={product} />
        </View>
        <View style={divided}>
          <Counted label="العدّ" qty={counted} product={product} />
        </View>
        <View style={divided}>
          {inMoney ? (
            <Figure label={`${word} (${symbol})`} tone={tone}>
              {formatMoney(Math.abs(value), decimals)}
            </Figure>
          ) : (
            <Counted label={word} tone={tone} qty={Math.abs(delta)} product={product} />
          )}
        </View>
      </View>
    </Card>
  )
}

type CountedProps = { label: string; tone?: string; qty: Quantity; product: Product | undefined }

/**
 * Prefers a quantity told in packs, such as 7 cartons and 14 cans for 7.583333333333 cartons.
 * Where there is no such wording, it shows the rounded number and moves the unit into the label.
 */
function Counted({ label, tone, qty, product }: CountedProps) {
  const parts = inParts(qty, product)
  if (parts)
    return (
      <Labelled label={label}>
        <Text size={13} bold={tone !== undefined} tone={tone} align="center">
          {parts}
        </Text>
      </Labelled>
    )
  return (
    <Figure label={product?.unit ? `${label} (${product.unit})` : label} tone={tone}>
      {String(roundStock(qty))}
    </Figure>
  )
}

/**
 * A tone marks the figure as the difference: with one it is bold and coloured, without one it is
 * plain.
 */
function Figure({ label, tone, children }: { label: string; tone?: string; children: string }) {
  return (
    <Labelled label={label}>
      <FittedNum bold={tone !== undefined} tone={tone} align="center" style={styles.figure}>
        {children}
      </FittedNum>
    </Labelled>
  )
}

/** A shortage is never made up for by a surplus elsewhere. */
function Totals({ variances }: { variances: readonly CountVariance[] }) {
  const { c } = useTheme()
  // Summed apart from the surplus: values of -300 and 200 show as 300 missing and 200 over, not as
  // 100 missing.
  const shortage = countValue(variances.filter(({ value }) => value < 0))
  const surplus = countValue(variances.filter(({ value }) => value > 0))
  // Products can differ in quantity and still have a value of 0, which neither sum takes in. An
  // empty card is not drawn for them.
  if (shortage === 0 && surplus === 0) return null
  return (
    <View style={styles.inset}>
      <Card style={styles.totals}>
        {shortage !== 0 && <SumLine label="قيمة العجز" amount={Math.abs(shortage)} tone={c.debt} />}
        {surplus !== 0 && <SumLine label="قيمة الزيادة" amount={surplus} tone={c.paid} />}
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  inset: { paddingHorizontal: 16 },
  heading: { gap: 12 },
  card: { gap: 10, padding: 12, marginBottom: 10 },
  strip: { flexDirection: 'row', borderWidth: StyleSheet.hairlineWidth, borderRadius: 10 },
  cell: { flex: 1, paddingVertical: 8, paddingHorizontal: 4 },
  divided: { borderStartWidth: StyleSheet.hairlineWidth },
  figure: { alignSelf: 'stretch' },
  totals: { gap: 8 },
})
