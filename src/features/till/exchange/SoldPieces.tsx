/*
 * Shows the sales a customer may return goods from and hands the tapped piece to the parent. The
 * search text belongs to the parent. Here it goes, with invoices, customers and serial units,
 * through exchangeableSales, which gives sales with the lines still left on them. Each line then
 * passes through piecesOf and eachDevice, so one line can end as several rows. A tap closes the
 * keyboard and calls onChoose with the sale, the goods and perhaps one device.
 */
import { useMemo, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import { packedName } from '@/core/catalogue/packs'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { piecesNow } from '@/core/stock/piecesNow'
import { unitNumbers } from '@/core/stock/serials'
import { type UnitStates, unitsOutOn } from '@/core/stock/unitStates'
import { type PieceBack, piecePrice, piecesOf } from '@/core/till/exchange'
import { isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { SheetBody } from '@/features/till/SheetBody'
import { useCustomers } from '@/store/views/lists'
import { useSerialUnits, useUnitStates } from '@/store/views/serialUnits'
import { SearchField } from '@/ui/forms/SearchField'
import { Muted } from '@/ui/text/Muted'
import type { ExchangeSources, SoldPiece } from './ExchangeSheet'
import { DAYS_BACK, exchangeableSales, saleHead } from './exchangeableSales'
import { PieceRow, PieceRows } from './PieceRow'

type SoldPiecesProps = Pick<ExchangeSources, 'invoices' | 'catalog' | 'stockMoves' | 'decimals'> & {
  search: string
  onSearch: (text: string) => void
  onChoose: (piece: SoldPiece) => void
}

/** The first step: which piece of which sale comes back. */
export function SoldPieces({ decimals, search, onSearch, onChoose, ...books }: SoldPiecesProps) {
  const { invoices } = books
  // Read once when the step opens, so the window of days, and with it the memoised search, stays
  // put past midnight.
  const [today] = useState(() => isoDay())
  const customers = useCustomers()
  const units = useSerialUnits()
  const found = useMemo(
    () => exchangeableSales(invoices, search, today, customers, units),
    [invoices, search, today, customers, units],
  )
  // May be undefined, and eachDevice then makes one row of the goods instead of a row for each
  // device.
  const states = useUnitStates()
  const choose = (piece: SoldPiece) => {
    Keyboard.dismiss()
    onChoose(piece)
  }
  return (
    <SheetBody
      title="استبدال"
      hint="اختر القطعة التي يُرجعها الزبون"
      search={
        <SearchField
          placeholder="رقم الفاتورة أو اسم الزبون أو الصنف"
          value={search}
          onChangeText={onSearch}
        />
      }
    >
      {found.length === 0 && (
        <Muted role="status" align="center" style={styles.nothing}>
          {`لا توجد مبيعات تطابق البحث في آخر ${DAYS_BACK} يومًا. ابحث برقم الفاتورة.`}
        </Muted>
      )}
      {found.map(({ sale, customerName, lines }) => (
        <View key={sale.id}>
          <Muted size={12.5} numberOfLines={1} style={styles.head}>
            {saleHead({ sale, customerName })}
          </Muted>
          <PieceRows>
            {lines
              .flatMap((line) => piecesOf({ ...line, pieces: piecesNow(line, books) }))
              .flatMap((goods) => eachDevice(sale, goods, states))
              .map((piece, place) => {
                // Both a row without a units field and the row for the rest, whose list is empty,
                // have no first unit. They show no number, and their key ends in "undefined",
                // which sets the rest apart from the devices of the same line.
                const [unit] = piece.units ?? []
                return (
                  <PieceRow
                    key={`${piece.goods.lineIndex} ${piece.goods.pack?.unit} ${unit?.id}`}
                    name={packedName(piece.goods.name, piece.goods.pack)}
                    number={unit && unitNumbers(unit)}
                    price={formatMoney(piecePrice(sale, piece.goods), decimals)}
                    divided={place > 0}
                    onPress={() => choose(piece)}
                  />
                )
              })}
          </PieceRows>
        </View>
      ))}
    </SheetBody>
  )
}

/** A numbered device is a row of its own, as it is that one which comes back. All the rest of a line is one row. */
function eachDevice(sale: InvoiceRecord, goods: PieceBack, states: UnitStates | undefined): SoldPiece[] {
  const devices = states ? unitsOutOn(sale, goods.lineIndex, states) : []
  // The units field is left out here, while the row for the rest below carries an empty list. Code
  // that gets a SoldPiece can therefore tell the two cases apart.
  if (devices.length === 0) return [{ sale, goods }]
  const pieces = devices.map((unit): SoldPiece => ({ sale, goods, units: [unit] }))
  // With 3 remaining and 2 devices out there are three rows, one for each device and one for the
  // rest. With 2 remaining, the devices account for everything and no further row is added.
  return goods.remaining > devices.length ? [...pieces, { sale, goods, units: [] }] : pieces
}

const styles = StyleSheet.create({ nothing: { paddingVertical: 24 }, head: { marginBottom: 4 } })
