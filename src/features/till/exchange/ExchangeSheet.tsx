/** Swaps one piece that a customer brings back for another, in three steps. */
import { type ReactNode, useState } from 'react'

import type { ExchangeInput, TakenGoods } from '@/books/till/exchangeAtTill'
import type { Product } from '@/core/catalogue/product'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { ReturnAllocation } from '@/core/sales/returns'
import type { SoldUnitRef } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import type { ExchangeFigures, PieceBack } from '@/core/till/exchange'
import type { MenuSources } from '@/features/till/dishes/dishForm'
import type { Pricer } from '@/features/till/variants/VariantPicker'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { PieceTaken } from './PieceTaken'
import { SoldPieces } from './SoldPieces'

/** A piece that was sold, with its sale. */
export type SoldPiece = {
  readonly sale: InvoiceRecord
  readonly goods: PieceBack
  /** Where numbered devices are left on its line: the one that it is, or none of them. */
  readonly units?: readonly SoldUnitRef[]
}

export type TillExchange = {
  /** Made when the sheet opens, so that a second press exchanges nothing more. */
  readonly id: RecordId
  readonly saleId: RecordId
  readonly back: readonly ReturnAllocation[]
  /** The device that comes back, by `saleLineKey`. */
  readonly units?: ExchangeInput['units']
  readonly out: TakenGoods
  /** Whether what comes back was made already. Absent where it is not made to order. */
  readonly made?: boolean
  /** How the difference is paid. Absent when there is none, or when it goes on the customer's account. */
  readonly method?: string
  /** He leaves the money due to him on his account. */
  readonly keepCredit?: true
  readonly figures: ExchangeFigures
}

/** The menu and its stations are absent where there is none. */
export type ExchangeSources = Omit<MenuSources, 'catalog'> & {
  invoices: Rows<InvoiceRecord>
  payments: Rows<Payment>
  catalog: Rows<Product>
  stockMoves: Rows<StockMove>
  styles: Rows<ProductStyle>
  pricer: Pricer
  methods: readonly { readonly id: string; readonly label: string }[]
  decimals: number
  symbol: string
  /** The till's, in percent. */
  taxRate: number
  /** The dishes that are out for today. */
  soldOut: ReadonlySet<RecordId>
}

type ExchangeSheetProps = ExchangeSources & {
  /** A sheet that opens over this one, as to ask for a manager's consent. */
  children?: ReactNode
  visible: boolean
  /** Counts the openings: each begins anew. */
  round: number
  onClose: () => void
  /** Fails with an error whose message is the Arabic sentence to show. */
  onConfirm: (exchange: TillExchange) => Promise<unknown>
}

export function ExchangeSheet({
  visible,
  round,
  onClose,
  onConfirm,
  children,
  ...sources
}: ExchangeSheetProps) {
  const confirm = async (exchange: TillExchange) => {
    await onConfirm(exchange)
    onClose()
  }
  return (
    <CardSheet hasOwnList visible={visible} label="استبدال" onClose={onClose}>
      {visible && <Steps key={round} {...sources} onConfirm={confirm} />}
      {children}
    </CardSheet>
  )
}

type StepsProps = ExchangeSources & Pick<ExchangeSheetProps, 'onConfirm'>

function Steps({ onConfirm, ...sources }: StepsProps) {
  const [id] = useState(newId)
  const [search, setSearch] = useState('')
  const [piece, setPiece] = useState<SoldPiece>()
  return piece ? (
    <PieceTaken
      {...sources}
      id={id}
      piece={piece}
      onChangePiece={() => setPiece(undefined)}
      onConfirm={onConfirm}
    />
  ) : (
    <SoldPieces {...sources} search={search} onSearch={setSearch} onChoose={setPiece} />
  )
}
