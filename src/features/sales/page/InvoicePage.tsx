/** One sales document with its payments, and all that can be done with it. */

import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { waSendKindFor } from '@/core/messaging/sending'
import { claimScreenTitle } from '@/core/projects/contract/claims'
import { docRef } from '@/core/records/attachment'
import type { DueInvoice } from '@/core/sales/dues'
import { documentName } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { invoiceTags } from '@/core/sales/saleTags'
import { formatDay } from '@/core/values/days'
import { Attachments } from '@/features/attachments/Attachments'
import { DeliveryOfSale } from '@/features/food/delivery/DeliveryOfSale'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { DocSendBar } from '@/features/print/DocSendBar'
import { copiesButton, invoiceCopies, invoicePrintJob } from '@/features/print/invoiceJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { captionOf } from '@/features/print/usePublicLink'
import { RepairOfSale } from '@/features/repairs/RepairOfSale'
import { CollectionClashNotice, ReturnClashNotice } from '@/features/sales/clashes/collectionClashes'
import { InvoiceNumberClashNotice } from '@/features/sales/clashes/numberClashes'
import { InvoiceDuplicateNotice } from '@/features/sales/duplicates/duplicateNotices'
import { PaymentSheet } from '@/features/sales/payment/PaymentSheet'
import { forgetJustMade, isJustMade } from '@/features/sales/rows/invoiceCommands'
import { voucherOfPayment } from '@/features/sales/voucher/voucherAddress'
import { useActingUid } from '@/store/team/capabilities'
import { useClaimNumber } from '@/store/views/holds'
import { useMoneyText } from '@/store/views/moneyText'
import { useSettings } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'
import { Button } from '@/ui/controls/Button'
import { DocTile, DocTiles } from '@/ui/controls/DocTile'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Caution } from '@/ui/notices/Caution'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { FiguresCard } from './FiguresCard'
import { LinesPanel } from './LinesPanel'
import { LinkedPanel } from './LinkedPanel'
import { useLinkedDocuments } from './linkedDocuments'
import { NotesCard } from './NotesCard'
import { PaymentsPanel } from './PaymentsPanel'
import { SavedCard } from './SavedCard'
import { TagsRow } from './TagsRow'
import { type HeadCard, type InvoiceParams, type LongActions, useOpenSheet } from './useInvoicePage'
import { useOffers } from './useOffers'
import { VoidedCard } from './VoidedCard'
import { VoidSaleSheet } from './VoidSaleSheet'

/**
 * The page, its `Header` and its `Head` all take this pair, and `Head` passes it on whole to
 * `SavedCard`.
 */
type DocumentProps = { invoice: DueInvoice; payments: readonly Payment[] }

/**
 * `opening` is how the page was reached and gives the first card and sheet. `actions` holds the
 * state of the long-running commands: which one is busy, and the error to show.
 */
type InvoicePageProps = DocumentProps & { opening: InvoiceParams; actions: LongActions }

/**
 * `useOffers` decides the main button and the tiles, and gets `setSheet` so that an offer can open
 * a sheet. A finished sheet goes through `confirm`, which puts a card at the head. The figures are
 * not touched by hand: they follow the `invoice` and `payments` passed in.
 */
export function InvoicePage({ invoice, payments, opening, actions }: InvoicePageProps) {
  const { id, type } = invoice
  const settings = useSettings()
  const { bottom } = useSafeAreaInsets()
  const scroll = useRef<ScrollView>(null)
  // What a link means depends on the type: on a quote it means that the quote was sold, on a sale
  // that goods came back. The notices, `FiguresCard` and `LinkedPanel` share this one list.
  const linked = useLinkedDocuments(invoice)
  // The initial value counts in the first render only, so closing the card does not bring it back.
  // `isJustMade` must be read here, before the effect below forgets it.
  const [card, setCard] = useState<HeadCard | undefined>(
    opening.saved ? { kind: 'saved', edited: opening.saved === 'edit', isMade: isJustMade(id) } : undefined,
  )
  // Effects run after the first render, so the card above has its answer by then, and a later
  // visit to the document no longer finds it just made.
  useEffect(forgetJustMade, [])
  const [sheet, setSheet] = useOpenSheet(invoice, opening)
  const isSold = type === 'quote' && linked.length > 0
  // `isSold` is worked out first because the offers for a quote depend on it.
  const { main, tiles, mayTag } = useOffers(invoice, { isSold, actions, openSheet: setSheet })
  const closeSheet = () => setSheet(undefined)
  const printing = usePrinting((target) => invoicePrintJob(id, target))
  const copies = invoiceCopies(type, settings)

  // Used after both collecting and voiding. The new card replaces whichever stood at the head, and
  // the jump to the top is needed because the user may have opened the sheet from far down the
  // page, where the card would go unseen.
  function confirm(done: HeadCard) {
    closeSheet()
    setCard(done)
    scroll.current?.scrollTo({ y: 0, animated: false })
  }

  // The send bar is held back while the saved card stands and appears once it is closed or
  // replaced. Any busy action disables all tiles and the main button, so a second cannot be
  // started from them meanwhile. The footer also appears for an error alone. The payment sheet is
  // mounted only while open, so each opening starts anew, whereas the void sheet stays mounted and
  // is told whether it is visible.
  return (
    <Screen style={{ paddingBottom: bottom }}>
      <Header invoice={invoice} payments={payments} />
      <ScrollView ref={scroll} contentContainerStyle={styles.body}>
        {card && (
          <Head
            card={card}
            invoice={invoice}
            payments={payments}
            onTakeBack={actions.remove}
            onClose={() => setCard(undefined)}
          />
        )}
        <InvoiceNumberClashNotice invoice={invoice} />
        <CollectionClashNotice invoice={invoice} payments={payments} />
        {type === 'sale' && <ReturnClashNotice invoice={invoice} returns={linked} />}
        <InvoiceDuplicateNotice invoice={invoice} />
        <FiguresCard invoice={invoice} cameBack={type === 'sale' && linked.length > 0} />
        {card?.kind !== 'saved' && (
          <DocSendBar
            printing={printing}
            copies={copies}
            printLabel={copiesButton(copies)}
            wa={{ kind: waSendKindFor(type), id, customerId: invoice.customerId }}
            link={{
              kind: 'invoice',
              docId: id,
              caption: captionOf(settings.merchantName, documentName(invoice)),
            }}
          />
        )}
        <LinkedPanel type={type} documents={linked} />
        <LinesPanel invoice={invoice} payments={payments} />
        <PaymentsPanel payments={payments} areRefunds={type === 'return'} />
        <DeliveryOfSale invoice={invoice} />
        <RepairOfSale invoice={invoice} />
        <NotesCard invoice={invoice} />
        <Attachments recordRef={docRef('invoice', id)} />
        <TagsRow invoiceId={id} tags={invoiceTags(invoice, settings)} mayChange={mayTag} />
        <DocTiles>
          {tiles.map(({ key, ...tile }) => (
            <DocTile key={key} {...tile} half busy={actions.busy === key} disabled={Boolean(actions.busy)} />
          ))}
        </DocTiles>
      </ScrollView>
      {(main || actions.error) && (
        <View style={styles.footer}>
          {main?.key === 'convert' && <CreditNote quote={invoice} />}
          <RefusalNote text={actions.error} />
          {main && (
            <Button busy={actions.busy === main.key} disabled={Boolean(actions.busy)} onPress={main.onPress}>
              {main.label}
            </Button>
          )}
        </View>
      )}
      {sheet === 'collect' && (
        <PaymentSheet
          invoiceId={id}
          remaining={invoice.due}
          uncovered={type === 'sale' ? invoice.uncovered : undefined}
          decimals={settings.decimals}
          symbol={settings.currencySymbol}
          refund={type === 'return'}
          onClose={closeSheet}
          onDone={(paymentId) => confirm({ kind: 'paid', paymentId })}
        />
      )}
      <VoidSaleSheet
        visible={sheet === 'void'}
        saleId={id}
        onClose={closeSheet}
        onDone={(returnId) => confirm({ kind: 'voided', returnId })}
      />
    </Screen>
  )
}

/**
 * A document that has a claim title is headed by it, and its own name moves down beside the day.
 * Without one, the name is the title and the day stands alone.
 */
function Header({ invoice, payments }: DocumentProps) {
  const { dateFormat } = useSettings()
  // The hook is called for every document, as hooks must be; without a project it gets an empty
  // value in place of the id.
  const claimTitle = claimScreenTitle(invoice, payments, useClaimNumber(invoice.projectId && invoice.id))
  const name = documentName(invoice)
  const day = formatDay(invoice.date, dateFormat)
  return <PageHeader back title={claimTitle ?? name} subtitle={claimTitle ? `${name} · ${day}` : day} />
}

/** The sale that a quote becomes takes no money, and may be more than its customer is given on credit. */
function CreditNote({ quote: { customerId, total } }: { quote: DueInvoice }) {
  // The whole total is weighed. The footer shows this note only while converting is the main
  // action, so it is read before the button is pressed.
  const warning = useTillPricing().creditNoteFor(customerId, total, useMoneyText())
  return warning ? <Caution>{warning}</Caution> : null
}

/**
 * `onTakeBack` is always passed in; whether it is offered is settled in `Head`.
 */
type HeadProps = DocumentProps & { card: HeadCard; onTakeBack: () => void; onClose: () => void }

/**
 * Picks the card by its kind: voided and paid each have their own, and what is left is the saved
 * one. The rest of the props, invoice and payments, are gathered into `document`.
 */
function Head({ card, onTakeBack, onClose, ...document }: HeadProps) {
  // This stands above the early returns because the kind can change from one render to the next,
  // and a hook may not be skipped.
  const uid = useActingUid()
  if (card.kind === 'voided') return <VoidedCard returnId={card.returnId} onClose={onClose} />
  if (card.kind === 'paid') {
    const { paymentId } = card
    // The key makes a second payment mount a new card and not reuse the state of the one before.
    return <MoneyDoneCard key={paymentId} record={{ kind: 'payment', paymentId }} onClose={onClose} />
  }
  // Somebody else may have collected on it since, or he himself on one receipt with other documents.
  const isOnlyMade =
    [document.invoice, ...document.payments].every(({ createdBy }) => createdBy === uid) &&
    document.payments.every(({ groupId }) => !groupId)
  // Taking back is offered only for a document just made, with it and all its payments by the
  // acting user and none in a group. With no payments both checks on them pass, and the document's
  // own maker decides.
  return (
    <SavedCard
      {...document}
      edited={card.edited}
      onTakeBack={card.isMade && isOnlyMade ? onTakeBack : undefined}
      onReceipt={(payment) => router.push(voucherOfPayment(payment))}
      onClose={onClose}
    />
  )
}

/**
 * The footer lies outside the scroll view and so stays in sight; the space below it for the
 * device's edge comes from the screen's own padding.
 */
const styles = StyleSheet.create({
  body: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 },
  footer: { gap: 8, paddingHorizontal: 16, paddingVertical: 10 },
})
