import { useMemo, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import type { Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { piecePrice } from '@/core/till/exchange'
import { formatDay, isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { SheetBody } from '@/features/till/SheetBody'
import { SearchField } from '@/ui/forms/SearchField'
import { Muted } from '@/ui/text/Muted'
import type { SoldPiece } from './ExchangeSheet'
import { DAYS_BACK, exchangeableSales } from './exchangeableSales'
import { PieceRow, PieceRows } from './PieceRow'

type SoldPiecesProps = {
  invoices: Rows<InvoiceRecord>
  decimals: number
  search: string
  onSearch: (text: string) => void
  onChoose: (piece: SoldPiece) => void
}

/** The first step: which piece of which sale comes back. */
export function SoldPieces({ invoices, decimals, search, onSearch, onChoose }: SoldPiecesProps) {
  const [today] = useState(() => isoDay())
  const found = useMemo(() => exchangeableSales(invoices, search, today), [invoices, search, today])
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
      {found.map(({ sale, lines }) => (
        <View key={sale.id}>
          <Muted size={12.5} numberOfLines={1} style={styles.head}>
            {[`فاتورة ${sale.number}`, formatDay(sale.date), sale.customerName].filter(Boolean).join(' · ')}
          </Muted>
          <PieceRows>
            {lines.map((line, place) => (
              <PieceRow
                key={line.lineIndex}
                name={line.name}
                price={formatMoney(piecePrice(sale, line), decimals)}
                divided={place > 0}
                onPress={() => choose({ sale, line })}
              />
            ))}
          </PieceRows>
        </View>
      ))}
    </SheetBody>
  )
}

const styles = StyleSheet.create({ nothing: { paddingVertical: 24 }, head: { marginBottom: 4 } })
