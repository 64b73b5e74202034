/*
 * Records a production run, either in a box beside the recipe being edited or in a sheet of its
 * own. Both pass the typed run to the same fields and save through `useRunSaving`, so they differ
 * in who keeps the run and in how they frame it. What was sold before the run decides how much of
 * the typed quantity is left to enter the stock. The questions, their hints and the plan are
 * worked out from that through `madeGoods` and `leftOf`. A save waits until the open question is
 * answered.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { productionPlanOn } from '@/books/stock/production'
import { lineQtyText } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { inParts, withUnit } from '@/core/catalogue/unitWords'
import type { ProductionRunPlan, ProductionTake } from '@/core/stock/production'
import type { SoldBeforeRuns } from '@/core/stock/soldBefore'
import { isoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { AskedField } from '@/features/catalogue/AskedField'
import { FigureField } from '@/features/catalogue/FigureField'
import { useProduct, useProducts } from '@/store/views/lists'
import { useSoldBeforeRuns } from '@/store/views/products'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { IconTile } from '@/ui/icons/IconTile'
import { Caution } from '@/ui/notices/Caution'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Amount, UnitAmount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import {
  asksOfSold,
  blankRun,
  goneWords,
  isRunTyped,
  isUnanswered,
  leftOf,
  likelyAnswer,
  type MadeGoods,
  madeGoods,
  mayIncludeDayBefore,
  recordRun,
  soldWithDayBefore,
  type TypedRun,
} from './typedRun'

type ProductionFieldsProps = {
  /** As it is stored: a run follows the stored recipe. */
  product: Product
  run: TypedRun
  /**
   * Takes the changed fields alone, so whoever keeps the run has to merge them into it.
   */
  onChange: (fields: Partial<TypedRun>) => void
}

type ProductionFormProps = ProductionFieldsProps & {
  /** The recipe on screen is another than the stored one. */
  unsaved: boolean
  onClose: () => void
  onDone: (goods: MadeGoods) => void
}

const RECORD = 'سجّل الإنتاج'
const WHAT_IT_DOES = 'يُخرج المكونات من المخزون ويضيف الكمية المصنوعة إلى المخزون بتكلفة مكوناتها.'

const runTitle = ({ name }: Product) => `إنتاج: ${name}`

/**
 * Strictly more than zero: it holds back the save and the question about earlier sales until there
 * is a quantity to speak of.
 */
const makesAny = ({ qty }: TypedRun) => parseQty(qty) > 0

function useRunSaving({
  product: { id },
  run,
  onChange,
  onDone,
}: Omit<ProductionFormProps, 'unsaved' | 'onClose'>) {
  // The Arabic sentence is handed over with the failure, as the general wording for a run that
  // could not be recorded.
  const saving = useSubmit((failure) => refusalText(failure, 'تعذّر تسجيل الإنتاج. حاول مجددًا.'))
  const save = () => {
    // The question comes before the submit. While `asksOfSold` says an answer is still owed,
    // nothing is sent and the button does not turn busy. `onDone` gets what `recordRun` resolved
    // to, so it is not called when recording fails.
    if (!asksOfSold(id, run, onChange)) saving.submit(async () => onDone(await recordRun(id, run)))
  }
  return { saving, save }
}

/** Records a run: ingredients leave the stock, and what they make enters it. A shortage warns and stops nothing. */
export function ProductionForm({ unsaved, onClose, onDone, ...fields }: ProductionFormProps) {
  const { c } = useTheme()
  // The run belongs to the caller here, and `fields` passes it on unchanged to both the saving and
  // the inputs.
  const { product, run } = fields
  // An unsaved recipe is not checked in here. It is the disabled button below that holds such a
  // run back, since the run would follow the stored recipe and not the one on screen.
  const { saving, save } = useRunSaving({ ...fields, onDone })
  const { isBusy, error } = saving

  return (
    <View style={[styles.box, { borderColor: c.accentFg }]}>
      <View style={styles.line}>
        <IconTile name="box" />
        <View style={styles.grows}>
          <Text bold>{runTitle(product)}</Text>
          <Muted size={12}>{WHAT_IT_DOES}</Muted>
        </View>
      </View>
      {unsaved && <Caution>احفظ المكونات أولًا: يُسجَّل الإنتاج حسب المكونات المحفوظة.</Caution>}
      <ProductionFields {...fields} />
      <RefusalNote text={error} />
      <View style={styles.line}>
        <Button busy={isBusy} disabled={!makesAny(run) || unsaved} onPress={save} style={styles.grows}>
          {RECORD}
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onClose}>
          إلغاء
        </Button>
      </View>
    </View>
  )
}

type ProductionSheetProps = Pick<ProductionFormProps, 'product' | 'onClose' | 'onDone'>

/** The same where no recipe is being edited. */
export function ProductionSheet({ product, onClose, onDone }: ProductionSheetProps) {
  // The sheet keeps the run itself, under a key that carries the product's id, so what is typed
  // for one product does not turn up under another.
  const { fields: run, type } = useTypedFields(blankRun, `production ${product.id}`)
  const { saving, save } = useRunSaving({ product, run, onChange: type, onDone })
  return (
    <FormSheet
      title={runTitle(product)}
      action={RECORD}
      saving={saving}
      incomplete={!makesAny(run)}
      isTyped={isRunTyped(run)}
      onSave={save}
      onClose={onClose}
    >
      <Muted>{WHAT_IT_DOES}</Muted>
      <ProductionFields product={product} run={run} onChange={type} />
    </FormSheet>
  )
}

/**
 * Another date also clears `includesDayBefore`: that answer spoke of the day before the old date,
 * and would be wrong for the new one.
 */
function ProductionFields({ product, run, onChange }: ProductionFieldsProps) {
  // Today stands in only for display and reckoning and is not written into the run, so a form left
  // open past midnight moves to the new day at its next render.
  const { date = isoDay(), note } = run
  const catalog = useProducts()
  const decimals = useSetting('decimals')
  const before = useSoldBeforeRuns(product.id, date)
  // Until he has said what was sold of them, nobody knows what it takes.
  const qty = isUnanswered(run, before) ? 0 : leftOf(madeGoods(run, before))
  // Planned for what is left after earlier sales and not for what was typed, because the
  // ingredients of sold goods were taken at the sale. Of 10 made with 1 sold before, the plan
  // covers 9. If none are left there is no plan. The note is not among the dependencies, so typing
  // one does not reckon the plan again.
  const plan = useMemo(
    () => (qty > 0 ? productionPlanOn(date, product, qty, catalog, decimals) : undefined),
    [date, product, qty, catalog, decimals],
  )
  return (
    <>
      <View style={styles.line}>
        <FigureField
          label={`الكمية المصنوعة${product.unit ? ` (${product.unit})` : ''}`}
          autoFocus
          value={run.qty}
          onChange={(typed) => onChange({ qty: typed })}
        />
        <View style={styles.grows}>
          <DayField
            flow={false}
            label="التاريخ"
            accessibilityLabel="تاريخ الإنتاج"
            value={date}
            onChange={(day) => onChange({ date: day, includesDayBefore: undefined })}
          />
        </View>
      </View>
      {before.qty > 0 && makesAny(run) && (
        <SoldBeforeField product={product} run={run} onChange={onChange} before={before} />
      )}
      {mayIncludeDayBefore(run, before) && (
        <DayBeforeField product={product} run={run} onChange={onChange} before={before} />
      )}
      <Field label="ملاحظة">
        <Input placeholder="اختيارية" value={note} onChangeText={(text) => onChange({ note: text })} />
      </Field>
      {plan && <Plan plan={plan} />}
    </>
  )
}

type SoldFieldProps = ProductionFieldsProps & { before: SoldBeforeRuns }

/** Whether these are among what was sold before. Where that is likely, one tap denies it. */
function SoldBeforeField({ product, run, onChange, before }: SoldFieldProps) {
  const { was, were } = goneWords(product)
  const { includesSold, waits = 0 } = run
  // Tells the total with the day before where `soldWithDayBefore` gives one, and otherwise what
  // `before` itself counts.
  const gone = `${was} منه ${withUnit((soldWithDayBefore(run, before) ?? before).qty, product)}`
  // Two ways to ask the same thing. With 10 made and 1 sold before, the sold one is likely among
  // them, and a switch that is already on will do. With 2 made and 3 sold there is no likely
  // answer, so the question is put openly and a save waits for it.
  if (likelyAnswer(run, before)) {
    // The switch shows the outcome of the reckoning and not the raw answer, so it can stand on
    // while `includesSold` is still undefined.
    const goods = madeGoods(run, before)
    const left = withUnit(leftOf(goods), product)
    return (
      <SwitchLine
        label={`منها ما ${was} من قبل`}
        hint={
          goods.sold > 0
            ? `${gone} وخُصمت مكوناتها حينها، فيُضاف الباقي وحده: ${left}.`
            : `${gone} من غير هذه الكمية، فتُضاف كلها.`
        }
        checked={goods.sold > 0}
        onChange={(answer) => onChange({ includesSold: answer })}
      />
    )
  }
  // The options are numbers, so the answer is turned into 1 or 0 and back. Undefined is passed on
  // as it is, since `Number(undefined)` is NaN and not "no answer yet".
  return (
    <AskedField
      label={`${gone} من قبل. هل هذه الكمية منها؟`}
      waits={waits}
      value={includesSold === undefined ? undefined : Number(includesSold)}
      onChange={(answer) => onChange({ includesSold: answer === 1 })}
      options={[
        { value: 1, label: `نعم، ${were}`, hint: 'خُصمت مكوناتها حينها، فلا يُضاف شيء إلى المخزون.' },
        {
          value: 0,
          label: 'لا، هذه غيرها',
          hint: 'ما زالت عندك، فتُضاف كلها إلى المخزون وتُخصم مكوناتها.',
        },
      ]}
    />
  )
}

/** What was ordered in the evening may be baked in the morning, or had been baked by then. */
function DayBeforeField({ product, run, onChange, before }: SoldFieldProps) {
  const { was } = goneWords(product)
  const { includesDayBefore, waits = 0 } = run
  // Takes the counted sales off the total that includes the day before: 7 less 3 leaves 4 for that
  // day. Rounding clears the residue of fractions, as 0.3 less 0.1 is not exactly 0.2.
  const ofDayBefore = roundQty((before.withDayBefore?.qty ?? 0) - before.qty)
  // Tries out an answer on a copy of the run, so each option can tell its result before it is
  // chosen. With 6 made and 4 sold the day before, "yes" leaves 2.
  const leftIf = (answer: boolean) =>
    withUnit(leftOf(madeGoods({ ...run, includesDayBefore: answer }, before)), product)
  return (
    <AskedField
      label={`${was} منه ${withUnit(ofDayBefore, product)} في اليوم السابق. هل صُنعت مع هذه الكمية؟`}
      waits={waits}
      value={includesDayBefore === undefined ? undefined : Number(includesDayBefore)}
      onChange={(answer) => onChange({ includesDayBefore: answer === 1 })}
      options={[
        {
          value: 1,
          label: 'نعم، هي منها',
          hint: `خُصمت مكوناتها حينها، فيُضاف الباقي وحده: ${leftIf(true)}.`,
        },
        { value: 0, label: 'لا، صُنعت قبلها', hint: `يُضاف إلى المخزون: ${leftIf(false)}.` },
      ]}
    />
  )
}

/**
 * Takes are keyed by product and warnings by their own text, so neither may occur twice in a plan.
 * The costs are shown even where nothing is taken.
 */
function Plan({ plan: { takes, unitCost, total, warnings } }: { plan: ProductionRunPlan }) {
  return (
    <>
      {takes.length > 0 && (
        <View>
          {takes.map((take) => (
            <Take key={take.productId} take={take} />
          ))}
        </View>
      )}
      <View style={styles.costs}>
        <Text size={13}>تكلفة الوحدة</Text>
        <UnitAmount value={unitCost} />
        <Text size={13}>· الإجمالي</Text>
        <Amount value={total} />
      </View>
      {warnings.map((warning) => (
        <Caution key={warning}>{warning}</Caution>
      ))}
    </>
  )
}

/**
 * The product is looked up for the sake of `inParts`, which words a quantity in the product's
 * units. Where it has no wording, the needed quantity falls back to the unit carried by the take,
 * and the quantity on hand to a bare number.
 */
function Take({ take: { productId, name, unit, qty, onHand, short } }: { take: ProductionTake }) {
  const { c } = useTheme()
  const product = useProduct(productId)
  // A shortage turns the whole line to the debt colour, and only the two figures also turn bold.
  const look = { size: 13, tone: short ? c.debt : c.muted }
  const figure = { ...look, bold: short }
  return (
    <Text {...look}>
      {`${name} يحتاج `}
      <Text {...figure}>{inParts(qty, product) ?? lineQtyText({ qty, unit })}</Text>
      {'، المتاح '}
      <Text {...figure}>{inParts(onHand, product) ?? roundQty(onHand)}</Text>
    </Text>
  )
}

const styles = StyleSheet.create({
  box: { gap: 12, padding: 12, borderWidth: 1, borderRadius: radius },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  grows: { flex: 1 },
  costs: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 6 },
})
