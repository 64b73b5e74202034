/*
 * Shows the products and turns typing, scanning and tapping into goods on the bill. The search
 * text is held twice: in a variable of createSearch that the handlers read, and in the query state
 * that is drawn. Both change together through type. Keyboard and reader share one submit, which
 * empties the search and passes its text to scan, while a tapped product goes to put directly.
 */
import { router } from 'expo-router'
import { memo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { ProductGrid } from '@/features/till/grid/ProductGrid'
import { useCapabilities } from '@/store/team/capabilities'
import { usePosPrefs } from '@/store/till/prefs'
import { useCategories } from '@/store/views/lists'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useStyles } from '@/store/views/styles'
import { Loading } from '@/ui/page/Loading'
import { holdTile } from './actions'
import { useSoldOut, useTillProducts } from './offered'
import { feedback, put, scan } from './putting'
import { openSheet, type Till, useTill, useTillState } from './till'
import { useFocusReturns, useReader } from './useReader'

/** What is typed into the search, by hand or by a reader. It is read at once: a reader does not wait for a drawing. */
function createSearch(till: Till, show: (text: string) => void) {
  // If a reader sends 1 and then 2 before React draws, this already holds 12, while a handler
  // reading the drawn query could still see the older text.
  let typed = ''
  const type = (text: string) => {
    typed = text
    show(text)
  }
  const submit = () => {
    // Kept aside because type('') empties typed before scan is called. The returned boolean tells
    // whether there was anything to submit.
    const text = typed
    if (!text) return false
    type('')
    scan(till, text, true)
    return true
  }
  return {
    type,
    submit,
    reader: {
      // While a sheet is open, the reader's input is not wanted here.
      isWanted: () => till.get().sheet === undefined,
      // With 12 in the search, a 7 that begins anew leaves 7; otherwise it gives 127.
      onText: (text: string, isAnew: boolean) => type(isAnew ? text : typed + text),
      onEnter: submit,
      onLost: () => feedback('miss'),
    },
    pick(product: Product) {
      // Else the next code would be typed behind the name that led here.
      if (typed) type('')
      put(till, product)
    },
    hold: (product: Product) => holdTile(till, product),
    sellFree: () => openSheet(till, 'free'),
    openCamera: () => openSheet(till, 'camera'),
  }
}

/**
 * Stands outside the component so that its identity does not change between drawings.
 */
const addProductPage = () => router.push('/product')

/**
 * Width is the only prop, so a new drawing of the screen passes this by unless the width changes.
 */
export const TillGrid = memo(function TillGrid({ width }: { width: number }) {
  const { till } = useTill()
  const [query, setQuery] = useState('')
  // Made once per mount, so the typed text survives each drawing.
  const [search] = useState(() => createSearch(till, setQuery))
  const products = useTillProducts()
  const categories = useCategories('product')
  const soldOut = useSoldOut()
  const flashId = useTillState(({ flash }) => flash?.productId)
  const [{ tiles = 'compact' }] = usePosPrefs()
  const hasMenu = useHasModule('menu')
  const hasVariants = useHasModule('variants')
  const productStyles = useStyles()
  const { manageCatalogue } = useCapabilities()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  useReader(search.reader)
  const focus = useFocusReturns(useTillState(({ sheet }) => sheet !== undefined))

  // Has to stay below the hooks, which must run in the same order while the products are still
  // loading.
  if (!products) return <Loading />
  return (
    <ProductGrid
      width={width}
      products={products}
      productStyles={hasVariants ? productStyles : undefined}
      categories={categories ?? NO_ROWS}
      tiles={tiles}
      decimals={decimals}
      symbol={symbol}
      flashId={flashId ?? null}
      soldOut={soldOut}
      bottomPad={16}
      query={query}
      onQuery={search.type}
      onSubmit={search.submit}
      onCamera={search.openCamera}
      {...focus}
      onPick={search.pick}
      onHold={hasMenu ? search.hold : undefined}
      onFree={search.sellFree}
      onAddProduct={manageCatalogue ? addProductPage : undefined}
    />
  )
})
