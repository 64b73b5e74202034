/*
 * Shows, below a line of the purchase form, what will become of its goods and what can still be
 * done about it. TypedGoods sorts the line by the catalogue, the books and whether the bill goes
 * to a site, then draws at most one of the notes. The notes change a line through actions.change,
 * by its key, and the changed line is sorted anew. A press can therefore turn one note into
 * another, as when goods without a product are to be saved as one and are then asked for a sale
 * price.
 */
import { deletedProduct } from '@/books/stock/deletedGoods'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { goesToSite } from './foundGoods'
import { useFormValue } from './heldForm'
import { isFirstBilled, isOfDeleted, isOfMadeToOrder, type PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

const NEW_PRODUCT = 'احفظه صنفًا جديدًا'

type TypedGoodsProps = { line: PurchaseFormLine; isLast: boolean; actions: LineActions }

/** What becomes of goods that were only named: a product, which needs a price to be sold at, or nothing on the shelf. */
export function TypedGoods({ line, ...rest }: TypedGoodsProps) {
  const isDeleted = useData(({ catalog }) => isOfDeleted(line, catalog))
  // Takes nothing from the books it is handed; deletedProduct looks the product up itself. Going
  // through useData has the answer checked again when the books change.
  const wasDeleted = useData(() => deletedProduct(line.productId) !== undefined)
  const isForSite = useFormValue(goesToSite)
  const isFirst = useData((books) => isFirstBilled(line, books))
  const isReady = useData(({ catalog }) => isOfMadeToOrder(line, catalog))
  // The first case that fits wins, so the order counts. A product deleted while the form was open
  // comes before all else, because its line must be given a way out. All the hooks stand above, as
  // none may follow a return.
  if (isDeleted) return <WithoutProduct line={line} {...rest} />
  // On a bill for a site neither this note nor the one for goods made to order applies, so the
  // line goes on to the cases below.
  if (wasDeleted && !isForSite) return <DeletedSince />
  if (isFirst) return <FirstBill line={line} {...rest} />
  if (isReady && !isForSite) return <ReadyMade />
  // A line that still has its product needs no further word, nor does a blank one. What remains
  // are goods that were only named.
  if (line.productId || isBlankLine(line)) return null
  if (line.toCatalogue) return <SalePrice line={line} {...rest} />
  return <OutsideCatalogue line={line} {...rest} />
}

/** A sale of typed goods takes no cost out of the stock account, and no count finds them there. */
function OutsideCatalogue({ line: { key, name }, actions }: TypedGoodsProps) {
  const { c } = useTheme()
  const { manageCatalogue } = useCapabilities()
  const isForSite = useFormValue(goesToSite)
  // The clause about the cost staying in stock is left out for a site.
  const itsCost = isForSite ? '' : '، ويبقى ثمنه في المخزون حتى بعد بيعه'
  return (
    <>
      <Hint tone={c.warn}>
        {`ليس من أصنافك، فلا تزيد به كمية أي صنف${itsCost}. اضغط على اسمه لتختار الصنف.`}
      </Hint>
      {manageCatalogue && (
        <TextLink
          label={NEW_PRODUCT}
          accessibilityLabel={`${NEW_PRODUCT}، ${name}`}
          onPress={() => actions.change(key, (now) => ({ ...now, toCatalogue: true }))}
        />
      )}
    </>
  )
}

/** Its product was deleted meanwhile. Whatever was typed for the goods stays with them. */
function WithoutProduct({ line: { key, name }, actions }: TypedGoodsProps) {
  const { c } = useTheme()
  const { manageCatalogue } = useCapabilities()
  // One press does what the user is allowed to do: save the goods as a new product, or keep them
  // without one.
  const label = manageCatalogue ? NEW_PRODUCT : 'أبقه دون صنف'
  // Takes productId off the line and leaves the rest as it is. With toCatalogue true the line then
  // asks for a sale price; with false it gets the note for goods outside the catalogue.
  const keep = () =>
    actions.change(key, ({ productId: _deleted, ...now }) => ({ ...now, toCatalogue: manageCatalogue }))
  return (
    <>
      <Hint tone={c.warn}>حُذف هذا الصنف بعد أن اخترته. اضغط على اسمه لتختار غيره، أو اضغط الزر هنا.</Hint>
      <TextLink label={label} accessibilityLabel={`${label}، ${name}`} onPress={keep} />
    </>
  )
}

/** Its product was deleted after the bill was saved, and what was left of its goods was written off. */
function DeletedSince() {
  const { c } = useTheme()
  return (
    <Hint tone={c.warn}>
      هذا الصنف محذوف، وما بقي منه سُجّل عجزًا. إن عدّلت كميته فقد يتغيّر العجز، وإن اخترت صنفًا بدله زادت كميته.
    </Hint>
  )
}

function FirstBill({ line: { key, name, uncounted }, actions }: TypedGoodsProps) {
  // The link names what a press will do, while the hint above it tells how things stand now. A
  // line where uncounted is not set yet is counted, and the first press sets it to true.
  const label = uncounted ? 'تابع كميته' : 'لا تتابع كميته'
  return (
    <>
      <Hint>
        {uncounted
          ? 'تُحفظ تكلفته من هذه الفاتورة، ولا تُتابَع كميته.'
          : 'لم تكن كميته تُتابَع. يبدأ ذلك بهذه الفاتورة.'}
      </Hint>
      <TextLink
        label={label}
        accessibilityLabel={`${label}، ${name}`}
        onPress={() => actions.change(key, (now) => ({ ...now, uncounted: !uncounted }))}
      />
    </>
  )
}

/** Their cost would stay in the stock account. */
function ReadyMade() {
  const { c } = useTheme()
  return (
    <Hint tone={c.warn}>
      يُخصم بيعه من مكوناته لا من هذه الكمية. إن كنت تبيعه جاهزًا فشغّل «تتبّع الكمية» في صفحته قبل حفظ الفاتورة.
    </Hint>
  )
}

function SalePrice({ line: { key, name, salePrice }, isLast, actions }: TypedGoodsProps) {
  const symbol = useSetting('currencySymbol')
  // Moving on from the last line's price adds the next line, so a bill can be typed without
  // leaving the keyboard. On an earlier line it adds nothing.
  return (
    <Field label={`سعر البيع (${symbol})`}>
      <NumericInput
        aria-label={`سعر البيع، ${name}`}
        placeholder="0"
        value={salePrice ?? ''}
        onChangeText={(text) => actions.change(key, (now) => ({ ...now, salePrice: text }))}
        onFlowNext={() => isLast && actions.addNext()}
      />
    </Field>
  )
}
