/*
 * Checks how saving a style makes, renames, keeps and drops the products behind its sizes and
 * colours, and how those products get barcodes. New styles are saved under a `givenId`. The tests
 * of edits start from a stored style `shirt`, whose four product ids stand in `ids`, and save over
 * it through `edit`. What `saveStyle` would not write itself, such as stock or the state another
 * phone left, is put in place with `seed`. Results are read back from the store, since a save
 * returns no more than ids.
 */
import { deleteProducts, undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import type { Product } from '@/core/catalogue/product'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import type { RecordId } from '@/core/records/record'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useStyle } from '@/store/views/styles'
import { deleteStyle } from './deleteStyle'
import { type StyleInput, saveStyle } from './saveStyle'
import { fillStyleBarcodes, newShopBarcode } from './shopBarcodes'

/**
 * The small `s` is deliberate: it is stored as `S`. Two sizes by two colours give four products,
 * size by size: S white, S black, M white, M black. The tests below pick from `ids` by this order.
 */
const shirt: StyleInput = {
  name: 'قميص',
  sizes: ['s', 'M'],
  colours: ['أبيض', 'أسود'],
  price: 50_000,
  lowAt: 1,
}

/**
 * What is not in `changes` goes back to the values of `shirt`, so a second edit also resets a name
 * or a size list that the first one changed.
 */
const edit = (changes: Partial<StyleInput> = {}) => saveStyle({ ...shirt, id: 'shirt', ...changes })

/**
 * The cast hides that a deleted product gives `undefined`. The test of dropped sizes relies on
 * getting it.
 */
const nowOf = (ids: readonly RecordId[]) => ids.map((id) => productNow(id) as Product)

beforeEach(() => openTestBusiness())

describe('a new style', () => {
  it('has a tracked product for each size and colour, and is made once however often it is saved', async () => {
    const once = { ...shirt, givenId: 'shirt', cost: 30_000, season: ' ', categoryId: 'shirts' }
    // The saves run one after the other. The second finds the style under its `givenId`, with all
    // four products in place and nothing to change, so it creates none.
    const [{ id, created }, again] = await Promise.all([saveStyle(once), saveStyle(once)])
    expect(again).toEqual({ id, created: [], removed: [] })
    expect(getData().catalog).toHaveLength(4)
    expect(nowOf(created).map(({ name }) => name)).toEqual([
      'قميص أبيض، مقاس S',
      'قميص أسود، مقاس S',
      'قميص أبيض، مقاس M',
      'قميص أسود، مقاس M',
    ])
    expect(nowOf(created)[0]).toMatchObject({
      salePrice: 50_000,
      costPrice: 30_000,
      categoryId: 'shirts',
      trackStock: true,
      stock: 0,
      lowStockAt: 1,
    })
    const style = useStyle.read(id)
    expect(style).toMatchObject({ sizes: ['S', 'M'], lowAt: 1 })
    // A blank season is cleaned away, and the field is then left out instead of being stored as an
    // empty text.
    expect(style).not.toHaveProperty('season')
    expect(style?.variants.map(({ productId }) => productId)).toEqual(created)
  })

  it('goes into a new category with all its products, also when it is saved again', async () => {
    const typed = { ...shirt, givenId: 'shirt', categoryName: 'قمصان' }
    const [{ id, created }] = await Promise.all([saveStyle(typed), saveStyle(typed)])
    const [category, ...others] = getData().categories ?? []
    expect([category, others]).toMatchObject([{ name: 'قمصان', kind: 'product' }, []])
    // The style and its four products are compared together: a set of one id means that none of
    // them was left without the category or put into another.
    const goods = [useStyle.read(id), ...nowOf(created)]
    expect(new Set(goods.map((each) => each?.categoryId))).toEqual(new Set([category?.id]))
  })

  // `M` and `m` are the same size once cleaned. `NaN` fails the test for a price of at least 0. An
  // `id`, unlike a `givenId`, must belong to a stored style.
  it.each([
    { problem: 'مقاس مكرر في القائمة.', input: { sizes: ['M', 'm'] } },
    { problem: 'اكتب سعر البيع.', input: { price: Number.NaN } },
    { problem: 'هذا الصنف غير موجود. ربما حُذف من جهاز آخر.', input: { id: 'gone' } },
  ])('is refused with $problem', async ({ problem, input }) => {
    await expect(saveStyle({ ...shirt, ...input })).rejects.toThrow(problem)
    expect(getData().catalog).toEqual([])
  })
})

describe('an edited style', () => {
  let ids: readonly RecordId[]

  beforeEach(async () => {
    ids = (await saveStyle({ ...shirt, givenId: 'shirt' })).created
  })

  it('renames what stays, makes what is new and drops what never moved', async () => {
    // Three sizes come where there were two. M keeps its products under the new name, the two of S
    // go, and L and XL get two each.
    const { created, removed } = await edit({ name: 'قميص كتان', sizes: ['M', 'L', 'XL'], price: 60_000 })
    expect(removed).toEqual(ids.slice(0, 2))
    expect(nowOf(removed)).toEqual([undefined, undefined])
    expect(storedRow('styles', 'shirt')?.variants).toEqual([
      { productId: ids[2], size: 'M', colour: 'أبيض' },
      { productId: ids[3], size: 'M', colour: 'أسود' },
      { productId: created[0], size: 'L', colour: 'أبيض' },
      { productId: created[1], size: 'L', colour: 'أسود' },
      { productId: created[2], size: 'XL', colour: 'أبيض' },
      { productId: created[3], size: 'XL', colour: 'أسود' },
    ])
    const firstFour = [...ids.slice(2), ...created.slice(0, 2)]
    // Without `priceAll` the typed 60,000 reaches the new L alone, while M stays at 50,000 though
    // it is renamed.
    expect(nowOf(firstFour).map(({ name, salePrice }) => [name, salePrice])).toEqual([
      ['قميص كتان أبيض، مقاس M', 50_000],
      ['قميص كتان أسود، مقاس M', 50_000],
      ['قميص كتان أبيض، مقاس L', 60_000],
      ['قميص كتان أسود، مقاس L', 60_000],
    ])
  })

  it('keeps the goods of a size and a colour whose names are put right', async () => {
    // With 3 of each in stock, dropping a cell would be refused. The edit below can pass only if
    // it counts as a renaming.
    await seed({ stockMoves: ids.map((productId) => aStockMove({ id: productId, productId, qty: 3 })) })
    await fillStyleBarcodes('shirt')
    const before = nowOf(ids)
    // Both lists keep their length and one entry changes in each, so M is read as L and black as
    // navy. The stored M black then matches the wanted L navy and keeps `ids[3]`, with its
    // barcode, stock and price.
    const saved = await edit({ sizes: ['S', 'L'], colours: ['أبيض', 'كحلي'], price: 60_000 })
    expect(saved).toMatchObject({ created: [], removed: [] })
    expect(storedRow('styles', 'shirt')).toMatchObject({
      sizes: ['S', 'L'],
      colours: ['أبيض', 'كحلي'],
      variants: [
        { productId: ids[0], size: 'S', colour: 'أبيض' },
        { productId: ids[1], size: 'S', colour: 'كحلي' },
        { productId: ids[2], size: 'L', colour: 'أبيض' },
        { productId: ids[3], size: 'L', colour: 'كحلي' },
      ],
    })
    const names = ['قميص أبيض، مقاس S', 'قميص كحلي، مقاس S', 'قميص أبيض، مقاس L', 'قميص كحلي، مقاس L']
    const same = before.map(({ barcode, stock, salePrice }) => ({ barcode, stock, salePrice }))
    expect(nowOf(ids)).toMatchObject(same.map((product, at) => ({ ...product, name: names[at] })))
  })

  it('gives goods that had no colour the first of its colours, and takes that back', async () => {
    // A style without colours has one product for each size, so this rug has a single one.
    const [id = ''] = (
      await saveStyle({ ...shirt, givenId: 'rug', name: 'سجادة', sizes: ['S'], colours: [] })
    ).created
    await seed({ stockMoves: [aStockMove({ productId: id, qty: 3 })] })
    const editRug = (colours: readonly string[]) =>
      saveStyle({ ...shirt, id: 'rug', name: 'سجادة', sizes: ['S'], colours })
    // The goods in stock take the first colour, blue, and one product is made for beige.
    expect((await editRug(['أزرق', 'بيج'])).created).toHaveLength(1)
    expect(nowOf([id])).toMatchObject([{ name: 'سجادة أزرق، مقاس S', stock: 3 }])
    // The way back takes two steps: beige goes first, having neither stock nor history, and then
    // blue gives its product back to the cell without a colour.
    await editRug(['أزرق'])
    await editRug([])
    expect(storedRow('styles', 'rug')?.variants).toEqual([{ productId: id, size: 'S' }])
    expect(nowOf([id])).toMatchObject([{ name: 'سجادة، مقاس S', stock: 3 }])
  })

  it('leaves a product the name that was typed for it alone until its own is changed', async () => {
    const [own = ''] = ids
    await saveProduct({ id: own, name: 'قميص العيد' })
    const nameAfter = async (changes: Partial<StyleInput>) => {
      await edit(changes)
      return nowOf([own])[0]?.name
    }
    // The style would give the same name as before the edit, so the typed one stays, even though
    // the price of this product changes.
    expect(await nameAfter({ price: 60_000, priceAll: true })).toBe('قميص العيد')
    // With white turned into cream the style gives this cell a different name, and that replaces
    // the typed one.
    expect(await nameAfter({ colours: ['كريمي', 'أسود'] })).toBe('قميص كريمي، مقاس S')
  })

  it('refuses to drop what is in stock or was sold, and changes nothing', async () => {
    const [small = '', , , last = ''] = ids
    // The two products are held back by different checks: `small` by its stock of 3, `last` by its
    // line on an invoice, as its own stock is still 0.
    await seed({
      stockMoves: [aStockMove({ productId: small, qty: 3 })],
      invoices: [anInvoice({ items: [{ productId: last, name: 'قميص', qty: 1, unitPrice: 1 }] })],
    })
    const before = getData().catalog
    await expect(edit({ name: 'آخر', sizes: ['M'] })).rejects.toThrow(
      'المقاس S واللون أبيض: في المخزون منه 3، فلا يمكن حذفه قبل بيعه أو تصحيح كميته.',
    )
    // The advice on correcting a name appears where new cells come along with the dropped ones:
    // here six are wanted and two of them are kept.
    await expect(edit({ sizes: ['M', 'L', 'XL'] })).rejects.toThrow('ولتصحيح اسم، غيّره وحده واحفظ')
    // M white could go, having no stock and no history, but M black was sold, and one such cell
    // refuses the whole edit.
    await expect(edit({ name: 'آخر', sizes: ['S'] })).rejects.toThrow(
      'المقاس M واللون أسود: له حركة في الدفتر، فلا يُحذف من الصنف.',
    )
    // `toBe` asks for the very same array, so it would also notice a write that left equal rows
    // behind.
    expect(getData().catalog).toBe(before)
  })

  it('drops a size whose only sale was deleted', async () => {
    const [small = ''] = ids
    const items = [{ productId: small, name: 'قميص', qty: 1, unitPrice: 1 }]
    await saveInvoice(anInvoiceInput({ id: 'sale', items }))
    // Selling one piece that was never received leaves -1. Any stock other than 0 refuses the
    // drop, also one below it.
    await expect(edit({ sizes: ['M'] })).rejects.toThrow('في المخزون منه -1')
    await deleteInvoice('sale')
    // The stock is 0 again and no invoice names the product any more, so nothing holds it back.
    expect((await edit({ sizes: ['M'] })).removed).toContain(small)
    expect(getData().stockMoves).toEqual([])
  })

  it('keeps a level that was set for one product alone until its own is changed', async () => {
    const [own = ''] = ids
    await seed({ catalog: [{ ...nowOf([own])[0], lowStockAt: 7 } as Product] })
    const levels = () => nowOf(ids).map(({ lowStockAt }) => lowStockAt)
    // The style's own level is 1 before and after, so the 7 set for one product stays, while
    // `priceAll` takes the price to all four.
    await edit({ priceAll: true, price: 60_000 })
    expect(levels()).toEqual([7, 1, 1, 1])
    expect(nowOf(ids).map(({ salePrice }) => salePrice)).toEqual(Array(4).fill(60_000))
    // Taking the level away is a change of the style's own, so it reaches every product, including
    // the one with 7.
    await edit({ lowAt: undefined })
    expect(levels()).toEqual(Array(4).fill(undefined))
  })

  it('gives a size whose product was deleted a new one', async () => {
    // The cell names a product that is not in the catalogue. Such a cell counts as neither kept
    // nor dropped, so M is free to get a new product.
    const style = aStyle({ id: 'shirt', sizes: ['M'], variants: [{ productId: 'gone', size: 'M' }] })
    await seed({ styles: [style] })
    const { created } = await edit({ sizes: ['M'], colours: [] })
    expect(storedRow('styles', 'shirt')?.variants).toEqual([{ productId: created[0], size: 'M' }])
  })

  it('has its deleted size back once where it was saved before the undo', async () => {
    const before = storedRow('styles', 'shirt')?.variants
    const deleted = await deleteProducts(ids.slice(0, 1))
    // This save finds no product for S white and makes one. After the undo the cells must equal
    // those from before the deletion, so S white is not listed twice.
    await edit()
    await undoDeleteProducts(deleted)
    expect(storedRow('styles', 'shirt')?.variants).toEqual(before)
  })

  it('takes up the goods of a size again that another phone has left out, at the price that is typed for it', async () => {
    const unheard = storedRow('styles', 'shirt')
    const { created } = await edit({ sizes: ['s', 'M', 'L'] })
    const whole = storedRow('styles', 'shirt')
    // Puts back the style as it was before L came, while the products of L stay in the catalogue,
    // as when another phone saved without having heard of them.
    await seed({ styles: unheard && [unheard] })
    expect(await edit({ sizes: ['s', 'M', 'L'], price: 60_000 })).toMatchObject({ created: [] })
    expect(storedRow('styles', 'shirt')?.variants).toEqual(whole?.variants)
    // The two products of L were in no cell, so they take the typed price as new ones would. The
    // other four keep theirs.
    expect(nowOf([...ids, ...created]).map(({ salePrice }) => salePrice)).toEqual([
      ...Array(4).fill(50_000),
      ...Array(2).fill(60_000),
    ])
  })

  it('is saved also where two phones have left a colour behind that is in none of its lists', async () => {
    const [red = '', ...others] = ids
    const style = storedRow('styles', 'shirt')
    // Red is in the cell but not in the style's list of colours, so the cell counts as neither
    // kept nor dropped.
    const left = { productId: red, size: 'S', colour: 'أحمر' }
    await seed({
      styles: style && [{ ...style, variants: [left, ...style.variants.slice(1)] }],
      stockMoves: [aStockMove({ productId: red, qty: 3 })],
    })
    // S white has no product of its own now and gets a new one. The red one leaves the style but
    // stays in the catalogue with its 3 pieces, which would have refused the edit had it counted
    // as dropped.
    const { created, removed } = await edit({ price: 60_000 })
    expect(storedRow('styles', 'shirt')?.variants.map(({ productId }) => productId)).toEqual([
      ...created,
      ...others,
    ])
    expect([removed, nowOf([red])]).toMatchObject([[], [{ stock: 3 }]])
  })

  it('gets the product of a size back whose merge is undone, wherever that stands by now', async () => {
    const [small = '', , medium = ''] = ids
    await seed({ catalog: [aProduct({ id: 'double', stock: 0 })] })
    await mergeProducts('double', medium)
    // Putting XS in front moves the M cell from its old place. The rebuilt cell carries over what
    // the stored one says about the merge, so the undo does not depend on the position.
    await edit({ sizes: ['XS', 'S', 'M'] })
    await undoMergeOf(medium)
    const variants = storedRow('styles', 'shirt')?.variants
    // Among the white cells the first is the new XS, which `slice(1)` passes over.
    expect(variants?.filter(({ colour }) => colour === 'أبيض').slice(1)).toEqual([
      { productId: small, size: 'S', colour: 'أبيض' },
      { productId: medium, size: 'M', colour: 'أبيض' },
    ])
  })

  it('does not undo what another device changed while the form was open', async () => {
    const opened = storedRow('styles', 'shirt')
    await edit({ sizes: ['S', 'M', 'L'] })
    // `opened` still has two sizes while the stored style has three, so the save is refused before
    // it could take L away again.
    await expect(edit({ opened, name: 'آخر' })).rejects.toThrow('تغيّر هذا المستند في مكان آخر')
  })

  it('leaves its products behind when it is dissolved', async () => {
    await deleteStyle('shirt')
    expect(getData().styles).toEqual([])
    expect(getData().catalog).toHaveLength(4)
  })
})

describe('shop barcodes', () => {
  it('go to the products that have none, each its own', async () => {
    const sizes = ['S', 'M', 'L']
    // S has a barcode from the start, so 2 is the count for M and L.
    await seed({
      catalog: sizes.map((size) => aProduct({ id: size, ...(size === 'S' && { barcode: '1000000000' }) })),
      styles: [aStyle({ sizes, variants: sizes.map((size) => ({ productId: size, size })) })],
    })
    // The first draw is taken already.
    const draws = [...Array(10).fill(0), ...Array(10).fill(0.5), ...Array(10).fill(0.99)]
    // A barcode takes ten draws. Ten zeros give `1000000000`, which S has, so M takes the next ten
    // and gets the fives, and L gets the nines.
    expect(await fillStyleBarcodes('style', () => draws.shift() ?? 0)).toBe(2)
    expect(nowOf(sizes).map(({ barcode }) => barcode)).toEqual(['1000000000', '5555555555', '9999999999'])
    expect(await fillStyleBarcodes('style')).toBe(0)
  })

  it('gives up where every draw is taken', () => {
    // Draws of 0 give the same taken barcode each time, so this would never end if the number of
    // attempts had no limit.
    expect(() => newShopBarcode(new Set(['1000000000']), () => 0)).toThrow('تعذّر توليد باركود جديد')
  })
})
