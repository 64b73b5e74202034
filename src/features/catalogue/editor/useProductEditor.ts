import { router } from 'expo-router'
import { useEffect, useMemo, useState } from 'react'
import { setRecordImage } from '@/books/attachments/recordImages'
import { piecesSold } from '@/books/catalogue/piecesSold'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { assetErrorMessage } from '@/core/attachments/assetErrors'
import { baseUnitOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { type PackRow, packRowsProblem, packsInput } from '@/core/catalogue/productForm'
import type { ProductInput } from '@/core/catalogue/productInput'
import { hasRecipe } from '@/core/catalogue/recipes'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { parseMoney, parseUnitCost, unitCostText } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { UnitName } from '@/core/values/units'
import type { TypedRecipe } from '@/features/catalogue/recipes/recipeForm'
import {
  asksOfSold,
  isRunTyped,
  recordRun,
  recountedRun,
  type TypedRun,
} from '@/features/catalogue/recipes/typedRun'
import { useRecipe } from '@/features/catalogue/recipes/useRecipe'
import { askForPastSales } from '@/features/reports/costs/askForPastSales'
import { showAlert } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useProductBatches } from '@/store/views/batches'
import { useProducts } from '@/store/views/lists'
import { useMoneyText, useUnitMoneyText } from '@/store/views/moneyText'
import { useMovesOf } from '@/store/views/products'
import { useUnitsInStock } from '@/store/views/serialUnits'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import type { ProductPhoto } from './ProductPhotoField'
import {
  formOf,
  inputToSave,
  type OfferedFields,
  type PriceField,
  type ProductEdits,
  type ProductForm,
  priceFromPacks,
  pricesStaying,
  stockInPacks,
  typedOnto,
} from './productForm'
import { type SaveDoubt, saveDoubt } from './saveDoubt'
import { shelfQuestion } from './shelfQuestion'
import { toldFigure, toldUnit } from './toldFigures'
import { mayBeOfSacks } from './unitInDoubt'
import { type BoughtGoods, useBoughtGoods } from './useBoughtGoods'

export type ChangeField = <Field extends Exclude<keyof ProductForm, 'packs'>>(
  field: Field,
  value: ProductForm[Field],
) => void

/** What the sections of the editor share. */
export type EditorFields = {
  /** A new product has one already. */
  readonly id: RecordId
  readonly form: ProductForm
  readonly change: ChangeField
  readonly offered: OfferedFields
}

/** The product as it is typed, and its saving, which ends the editor. `barcode` is a new product's. */
export function useProductEditor(product: Product | undefined, barcode: string) {
  const decimals = useSetting('decimals')
  const written = useMoneyText()
  const writtenCost = useUnitMoneyText()
  const { seeCost } = useCapabilities()
  const tracksStock = useTracksNewStock()
  const [typedEdits, setEdits] = useState<ProductEdits>({})
  const [photo, setPhoto] = useState<ProductPhoto>()
  const [run, setRun] = useState<TypedRun>()
  const [isSaved, setSaved] = useState(false)
  const [unitWaits, setUnitWaits] = useState(0)
  const { isBusy, run: start } = useOneAtATime()
  const moves = useMovesOf(product?.id)

  const shelf = useMemo(
    () =>
      shelfQuestion(product, typedEdits, decimals, seeCost, moves, (pack) =>
        product ? piecesSold(product, pack) : 0,
      ),
    [product, typedEdits, decimals, seeCost, moves],
  )
  const { edits, known, counted, isOfFirstPacks, unitAnswer, typedCount } = shelf
  const { unitsInOne } = shelf.saving
  const offered = useOfferedFields(counted)
  const devices = useUnitsInStock(product?.trackStock ? undefined : product?.id)
  const stored = formOf(counted, decimals)
  // Nobody has counted it yet but for its devices.
  const proposed = devices?.length ? { ...stored, stock: String(devices.length) } : stored
  const opening = product ? proposed : { ...stored, barcode, trackStock: tracksStock }
  // Whoever numbers each piece counts them, unless he says otherwise.
  const counts = edits.serialized && { trackStock: true }
  const form = { ...typedOnto({ ...opening, ...counts }, edits), unitAnswer }
  // As he prices a pack alone, or the till would ask nothing for a piece.
  const isUnpriced = edits.packs && !form.salePrice.trim()
  const proposedPrice = isUnpriced ? priceFromPacks(form, decimals) : undefined
  const salePrice = proposedPrice ?? form.salePrice
  const change: ChangeField = (field, value) => {
    // No save has waited for the new one yet, and its question must not take the focus while he types it.
    if (field === 'unit') setUnitWaits(0)
    // He tells another than that of the purchase.
    if (field === 'costPrice') bought.setAllTheirs(false)
    setEdits((were) => ({ ...were, [field]: value }))
  }
  const changePacks = (rows: readonly PackRow[]) => {
    const packs = rows.map(({ proposed: _proposed, ...row }) => row)
    setEdits((were) => ({ ...were, packs, packsBefore: opening.packs }))
  }
  const recipe = useRecipe(counted, useProducts(), form.trackStock)
  const bought = useBoughtGoods(
    offered.cost && !shelf.isAsked ? counted : undefined,
    form.stock,
    parseUnitCost(form.costPrice, decimals, counted?.costPrice),
    unitsInOne,
    shelf.timesMore,
  )
  const { average } = bought
  const costShown = average === undefined ? form.costPrice : unitCostText(average, decimals)

  const isNew = product === undefined
  const typedRun = isRunTyped(run) ? run : undefined
  const changeRun = (fields: Partial<TypedRun>) => setRun((were) => were && { ...were, ...fields })
  const typed = useMemo(
    () => typingToKeep(typedEdits, withoutAbsent({ recipe: recipe.typed, photo, run: typedRun }), isNew),
    [typedEdits, recipe.typed, photo, typedRun, isNew],
  )
  const takeUp = ({ recipe: typedRecipe, photo: picture, run: leftRun, ...fields }: ProductTyping) => {
    setEdits(fields)
    // An earlier version kept another form of it.
    recipe.setTyped(typedRecipe && 'opening' in typedRecipe ? typedRecipe : undefined)
    setPhoto(picture)
    setRun(leftRun)
  }
  const idOfNew = useKeptTyping(`product ${product?.id ?? barcode}`, typed, takeUp)
  const id = product?.id ?? idOfNew

  function save(): void {
    if (!form.name.trim() || isSaved) return
    const unit = baseUnitOf(form)
    // What he had begun as a pack is the unit by now.
    const rows = unitAnswer ? form.packs.filter((row) => row.unit.trim() !== unit) : form.packs
    const packProblem = offered.packs && packRowsProblem(rows, unit)
    const asksOfSacks = isInDoubtOfSacks()
    if (asksOfSacks) setEdits((were) => ({ ...were, isOfSacks: true }))
    if (packProblem) alertRefusal(new LedgerRefusal(packProblem))
    else if (shelf.isAsked || asksOfSacks) setUnitWaits((times) => times + 1)
    else if (!recipe.asksForQty() && !(typedRun && asksOfSold(id, typedRun, changeRun)))
      writeUnlessInDoubt(typedInput(rows))
  }

  const isInDoubtOfSacks = () =>
    !isOfFirstPacks &&
    mayBeOfSacks(product, typedEdits, decimals, {
      seesCost: seeCost,
      cameAtOnce: moves?.every(({ purchaseId, qty }) => purchaseId && qty === product?.stock) ?? false,
    })

  function typedInput(packs: readonly PackRow[]): ProductInput {
    // The books average it by themselves.
    const costPrice = average === undefined ? form.costPrice : stored.costPrice
    return {
      // The books count the shelf anew by themselves, but take each price for one that was typed.
      ...(unitsInOne && { salePrice: counted?.salePrice, wholesalePrice: counted?.wholesalePrice }),
      // They hold this one as that of a pack, so that of a piece is sent, too.
      ...(known?.costPrice !== product?.costPrice && { costPrice: counted?.costPrice }),
      ...inputToSave({ ...form, salePrice, costPrice }, counted, { offered, decimals }),
      // They would keep the price of what was counted, also where that follows from the piece.
      ...(unitsInOne && { packs: packsInput(packs, decimals) }),
    }
  }

  function writeUnlessInDoubt(typedFields: ProductInput): void {
    const isMade = recipe.shown ? recipe.live.hasLines : product !== undefined && hasRecipe(product)
    const typed = { form: { ...form, salePrice }, isMadeToOrder: isMade && !form.trackStock }
    const edited = { ...typed, product, shelf, offered, bought, decimals, written }
    const doubt = saveDoubt(typedFields, edited, getData())
    if (doubt) askOf(doubt, (answer, isNoneLeft) => write(typedFields, answer, isNoneLeft), bought)
    else write(typedFields)
  }

  const write = (typedFields: ProductInput, answer = bought.answer, isNoneLeft = false) =>
    start(async () => {
      try {
        refuseIf(recipe.problem)
        const input = { ...typedFields, ...(await recipe.toSave()), id }
        const { categoryName } = form
        // While the books still follow them.
        if (isNoneLeft) await saveProduct({ id, name: stored.name, stock: 0 }, 'تعديل يدوي')
        await saveProduct(input, 'تعديل يدوي', { categoryName, ...shelf.saving, ...answer })
        if (typedRun) {
          // All but a new photo is saved. Where the run is refused, the two are left for the next press.
          const ownRun = recountedRun(typedRun, unitsInOne)
          setEdits({})
          recipe.setTyped(undefined)
          setRun(ownRun)
          await recordRun(id, ownRun)
        }
        if (photo !== undefined) await savePhoto({ id, imageId: product?.imageId }, photo)
        setSaved(true)
        // Another price than the last says nothing of what was sold before.
        if (product && (!product.costPrice || answer.isCostMistyped)) askForPastSales(id, writtenCost)
      } catch (error) {
        alertRefusal(error)
      }
    })

  const hasMore = photo !== undefined || typedRun !== undefined
  useLeaveQuestion(
    !isSaved && (hasMore || recipe.isUnsaved || JSON.stringify(form) !== JSON.stringify(opening)),
  )
  // In an effect, so that the question has been withdrawn by then.
  useEffect(() => {
    if (isSaved) goBack('/products')
  }, [isSaved])

  // What he had scanned is his as much as what he has typed.
  const asTyped = (were: ProductEdits) =>
    isNew && barcode && !were.typedBefore ? { barcode, ...were } : were
  const tellFigure = (field: PriceField | 'stock', unit: UnitName) =>
    setEdits((were) => toldFigure(asTyped(were), field, unit))
  const tellUnit = (countedBy: UnitName) =>
    // Beside packs of another size, his figures go on speaking of the same unit.
    setEdits((were) => (shelf.size ? { ...were, countedBy } : toldUnit(were, countedBy)))

  /** After a production run the product is counted, and holds what was made: what was typed before that is void. */
  const followStock = () => setEdits(withoutCount)

  const stayingHint = product && !unitAnswer && !isOfFirstPacks ? pricesStaying(form, stored) : undefined

  return {
    id,
    form: { ...form, costPrice: costShown },
    change,
    changePacks,
    offered,
    salePrice: parseMoney(salePrice, decimals),
    proposedPrice,
    priceHint: proposedPrice ? 'إن تُرك فارغًا: يُحسب من سعر العبوة.' : stayingHint,
    // While he is asked what stands there, nobody knows.
    stockHint: shelf.isAsked ? undefined : stockInPacks(form, decimals),
    unitWaits,
    recipe,
    followStock,
    save,
    photo,
    setPhoto,
    bought,
    known,
    stockCounted: counted?.stock ?? 0,
    countedBy: {
      isUnitInDoubt: isOfFirstPacks && shelf.isAsked,
      goods: shelf.goods,
      worth: offered.cost ? shelf.worth : undefined,
      value: typedCount ? typedCount.of : typedEdits.countedBy,
      waits: unitWaits,
      onChange: typedCount ? (unit: UnitName) => tellFigure('stock', unit) : tellUnit,
    },
    prices: { asked: shelf.prices, waits: unitWaits, onChange: tellFigure },
    packSize: shelf.size && {
      size: shelf.size,
      baseUnit: baseUnitOf(form),
      waits: unitWaits,
      onChange: (heldThen: boolean) => setEdits((were) => ({ ...were, heldThen })),
    },
    production: { run, setRun, isTyped: typedRun !== undefined },
    isBusy: isBusy || isSaved,
  }
}

function askOf(
  { title, message, bill, mayBeMistyped, noneLeft }: SaveDoubt,
  onSave: (answer: BoughtGoods['answer'], isNoneLeft?: boolean) => void,
  { answer, answerIfMistyped, wasLeftEmpty }: BoughtGoods,
): void {
  const open = bill && {
    text: 'افتح الفاتورة',
    onPress: () => router.push({ pathname: '/purchase', params: { id: bill.id } }),
  }
  const mistyped = mayBeMistyped && {
    text: wasLeftEmpty ? 'كانت موجودة من قبل' : 'السابقة كُتبت خطأ',
    onPress: () => onSave(answerIfMistyped),
  }
  showAlert({
    title,
    message,
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      noneLeft
        ? { text: noneLeft, style: 'destructive', onPress: () => onSave(answer, true) }
        : { text: 'احفظ كما هو', onPress: () => onSave(answer) },
      ...(open ? [open] : []),
      ...(mistyped ? [mistyped] : []),
    ],
  })
}

type BesideFields = { readonly recipe?: TypedRecipe; readonly photo?: ProductPhoto; readonly run?: TypedRun }

type ProductTyping = ProductEdits & BesideFields

function withoutCount({ stock: _stock, trackStock: _tracked, ...others }: ProductEdits): ProductEdits {
  if (!others.typedBefore) return others
  const { stock: _before, ...typedBefore } = others.typedBefore
  return { ...others, typedBefore }
}

/** A count of goods that have been sold since would be wrong, so that of a stored product is not kept. */
function typingToKeep(edits: ProductEdits, beside: BesideFields, isNew: boolean): ProductTyping | undefined {
  const typed = { ...(isNew ? edits : withoutCount(edits)), ...beside }
  return Object.keys(typed).length > 0 ? typed : undefined
}

/** The product is saved by then, and stays so whatever becomes of its photo. */
async function savePhoto(product: Pick<Product, 'id' | 'imageId'>, photo: string | null): Promise<void> {
  try {
    await setRecordImage('product', product, photo)
  } catch (error) {
    const message = error instanceof LedgerRefusal ? error.message : assetErrorMessage(error)
    showAlert({ title: 'حُفظ الصنف دون الصورة', message })
  }
}

function useOfferedFields(product: Product | undefined): OfferedFields {
  const { seeCost, manageExpenses } = useCapabilities()
  const packs = useHasModule('packs')
  const expiry = useHasModule('batches')
  const batches = useProductBatches(product?.id)
  return {
    cost: seeCost,
    wholesale: Boolean(useSetting('wholesalePrices')),
    // Batches have days of their own, and the product takes the earliest of them.
    expiry: expiry && !batches?.length,
    // A carton's barcode is seen where it stands.
    packs: packs || Boolean(product?.packs?.length),
    otherNames: packs || expiry,
    serials: useHasModule('serials'),
    supplier: manageExpenses,
  }
}

/** Goods are counted unless told otherwise; dishes are not. */
function useTracksNewStock(): boolean {
  const sellsGoods = useHasModule('stock')
  const sellsDishes = useHasModule('menu')
  return sellsGoods && !sellsDishes
}
