import { useMemo, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { styleOfTile } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { productMatches } from '@/core/sales/search'
import { formatMoney } from '@/core/values/money'
import { SheetBody } from '@/features/till/SheetBody'
import { VariantPicker } from '@/features/till/variants/VariantPicker'
import { SearchField } from '@/ui/forms/SearchField'
import { TextLink } from '@/ui/forms/TextLink'
import { Text } from '@/ui/text/Text'
import type { ExchangeSources, SoldPiece, TillExchange } from './ExchangeSheet'
import { PieceRow, PieceRows } from './PieceRow'
import { Review } from './Review'

type PieceTakenProps = ExchangeSources & {
  id: RecordId
  piece: SoldPiece
  onChangePiece: () => void
  onConfirm: (exchange: TillExchange) => Promise<unknown>
}

const MOST_FOUND = 6

/** The second step: what he takes instead. Once that is chosen, the review stands at the foot. */
export function PieceTaken({ id, piece, onChangePiece, onConfirm, ...sources }: PieceTakenProps) {
  const { catalog, styles: productStyles, pricer, decimals } = sources
  const { productId = '', name } = piece.line
  const [taken, setTaken] = useState<Product>()
  const [search, setSearch] = useState('')
  const style = styleOfTile(productId, productStyles)
  // The style's own pieces are what is likely meant, until he searches for something else.
  const isSearched = !style || search.trim() !== ''
  const found = useMemo(() => productsFor(search, productId, catalog), [search, productId, catalog])
  const take = (product: Product) => {
    Keyboard.dismiss()
    setTaken(product)
  }

  return (
    <SheetBody
      title="استبدال"
      hint={taken ? 'راجع الفرق ثم أكّد' : 'اختر ما يأخذه بدلًا منها'}
      isShort={taken !== undefined}
      foot={
        taken && (
          <Review key={taken.id} {...sources} id={id} piece={piece} taken={taken} onConfirm={onConfirm} />
        )
      }
    >
      <View style={styles.back}>
        <Text bold numberOfLines={2} grow>
          {`يُرجع: ${name}`}
        </Text>
        <TextLink label="تغيير" onPress={onChangePiece} />
      </View>
      {style && (
        <VariantPicker
          style={style}
          catalog={catalog}
          pricer={pricer}
          decimals={decimals}
          value={taken?.id}
          exclude={productId}
          onChange={({ product }) => take(product)}
        />
      )}
      <SearchField
        placeholder={style ? 'أو ابحث عن صنف آخر' : 'ابحث عن الصنف الذي يأخذه'}
        value={search}
        onChangeText={setSearch}
      />
      {isSearched && found.length > 0 && (
        <PieceRows>
          {found.map((product, place) => (
            <PieceRow
              key={product.id}
              name={product.name}
              price={formatMoney(pricer(product).price, decimals)}
              divided={place > 0}
              isChosen={product.id === taken?.id}
              onPress={() => take(product)}
            />
          ))}
        </PieceRows>
      )}
    </SheetBody>
  )
}

function productsFor(search: string, returnedId: string, catalog: ExchangeSources['catalog']): Product[] {
  const found: Product[] = []
  for (const product of catalog ?? []) {
    if (found.length === MOST_FOUND) break
    if (product.salePrice > 0 && product.id !== returnedId && productMatches(product, search))
      found.push(product)
  }
  return found
}

const styles = StyleSheet.create({ back: { flexDirection: 'row', alignItems: 'center', gap: 12 } })
