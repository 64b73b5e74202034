/** One repair: where it stands, what is next, what it comes to, and all that was noted when the device came in. */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { knownStatus, NEXT_ACTION, type TicketFigures, type WorkOrder } from '@/core/repairs/workOrders'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useDevicePrint } from '@/features/print/deviceSettings'
import { useAutomaticPrint } from '@/features/print/useAutomaticPrint'
import { DeliveryForm } from '@/features/repairs/sheets/DeliveryForm'
import { DepositForm } from '@/features/repairs/sheets/DepositForm'
import { LinesForm } from '@/features/repairs/sheets/LinesForm'
import { StatusForm } from '@/features/repairs/sheets/StatusForm'
import { useTicketFigures } from '@/store/views/repairs'
import { Button } from '@/ui/controls/Button'
import { DocTile, DocTiles } from '@/ui/controls/DocTile'
import { FormBar } from '@/ui/forms/FormBar'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { DoneCard } from '@/ui/notices/DoneCard'
import { NoticeRow } from '@/ui/notices/NoticeRow'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { MoreMenu } from '@/ui/rows/menu'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { IntakeFacts, StatusLog } from './TicketDetails'
import { TicketHead } from './TicketHead'
import { TicketMoney } from './TicketMoney'
import { PaperTiles, type TicketPaper, useTicketPaper } from './TicketPaper'
import { useTicketActions } from './useTicketActions'

type TicketProps = {
  ticket: WorkOrder
  /** It was made a moment ago, and its owner still stands at the counter. */
  isNew: boolean
}

/**
 * Holds what the parts of the page share. `actions` carries the open sheet, the notice and the
 * rights, and goes to both the bottom button and the sheets, so that a press in one opens the
 * other. `figures` may be undefined; the money card and the delivery sheet are then left out.
 */
export function Ticket({ ticket, isNew }: TicketProps) {
  const figures = useTicketFigures(ticket)
  const actions = useTicketActions(ticket)
  const paper = useTicketPaper(ticket.id)
  // `isNew` gives just the first value. The card then stays until it is closed, even if the prop
  // turns false once the address is cleaned below.
  const [isJustMade, setJustMade] = useState(isNew)
  // Whoever loads the page again is not handed the same paper once more.
  useEffect(() => {
    if (isNew) router.setParams({ print: undefined })
  }, [isNew])
  const { mayWrite, isOpen, openSheet, notice, setNotice } = actions
  // Parts and labour can still be changed on a closed ticket whose invoice is missing, because a
  // new one can be made from them. A deposit is taken on an open ticket only.
  const mayBill = isOpen || Boolean(figures?.invoiceMissing)

  // Ends a delivery in one of two ways: with a sale it goes on to the invoice, without one it
  // stays here and says that the device was handed over.
  const delivered = (invoiceId: RecordId | undefined) => {
    // Closed before moving on: the invoice is pushed on top of this page, and going back would
    // otherwise find the sheet still open.
    openSheet(undefined)
    if (invoiceId) router.push({ pathname: '/invoice/[id]', params: { id: invoiceId, saved: '1' } })
    else setNotice({ tone: 'paid', lines: ['سُلّم الجهاز إلى صاحبه.'] })
  }

  return (
    <Screen>
      <PageHeader
        back
        title={`تذكرة ${ticket.number}`}
        subtitle={ticket.customerName}
        action={<MoreMenu items={actions.menu} />}
      />
      <ScrollView contentContainerStyle={styles.page}>
        {isJustMade && <JustMade ticket={ticket} paper={paper} onClose={() => setJustMade(false)} />}
        <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
        <NoticeRow notice={paper.notice} onDismiss={paper.closeNotice} />
        <TourAnchor id="repair.head">
          <TicketHead ticket={ticket} figures={figures} />
        </TourAnchor>
        <TourAnchor id="repair.tiles">
          <DocTiles>
            {mayWrite && isOpen && (
              <DocTile half icon="hand-money" label="استلام عربون" onPress={() => openSheet('deposit')} />
            )}
            {mayWrite && mayBill && (
              <DocTile half icon="toolbox" label="القطع والمصنعية" onPress={() => openSheet('lines')} />
            )}
            <PaperTiles {...paper} />
          </DocTiles>
        </TourAnchor>
        {figures && <TicketMoney ticket={ticket} figures={figures} />}
        <IntakeFacts ticket={ticket} />
        <StatusLog ticket={ticket} />
      </ScrollView>
      {mayWrite && <NextStep ticket={ticket} figures={figures} actions={actions} />}
      <Sheets ticket={ticket} figures={figures} actions={actions} onDelivered={delivered} />
      <ModuleTour id="repair" />
    </Screen>
  )
}

/**
 * The actions are made once in Ticket and handed down. Calling the hook again in a part would give
 * that part state of its own.
 */
type PartProps = {
  ticket: WorkOrder
  figures: TicketFigures | undefined
  actions: ReturnType<typeof useTicketActions>
}

/** Under the thumb: the one thing that usually comes next. */
function NextStep({ ticket, figures, actions }: PartProps) {
  // The status decides first. A ticket whose status has no next action gets the button for a new
  // invoice if its invoice is missing, and otherwise no bar at all.
  const next = NEXT_ACTION[knownStatus(ticket.status)]
  if (!next && !figures?.invoiceMissing) return null
  return (
    <FormBar>
      <TourAnchor id="repair.next">
        {next ? (
          <Button busy={actions.isBusy} onPress={actions.goOn}>
            {next}
          </Button>
        ) : (
          <Button onPress={() => actions.openSheet('deliver')}>أصدر فاتورة جديدة</Button>
        )}
      </TourAnchor>
    </FormBar>
  )
}

/**
 * Delivery has its own ending because it may bring the id of a sale; the other three sheets simply
 * close.
 */
type SheetsProps = PartProps & { onDelivered: (invoiceId: RecordId | undefined) => void }

/**
 * One value names the open sheet, so two cannot be open together. A sheet is mounted just while it
 * is named, and its local state starts anew with each opening.
 */
function Sheets({ ticket, figures, actions: { sheet, openSheet }, onDelivered }: SheetsProps) {
  // Passed to three of the sheets as onDone, so saving and cancelling end alike for them. Delivery
  // gets it for cancelling alone.
  const close = () => openSheet(undefined)
  return (
    <>
      {sheet === 'deposit' && <DepositForm ticket={ticket} onDone={close} />}
      {sheet === 'status' && <StatusForm ticket={ticket} onDone={close} />}
      {sheet === 'lines' && <LinesForm ticket={ticket} onDone={close} />}
      {sheet === 'deliver' && figures && (
        <DeliveryForm ticket={ticket} figures={figures} onDone={onDelivered} onClose={close} />
      )}
    </>
  )
}

/**
 * onClose hides the card and leaves the ticket in view. The link for a new ticket replaces the
 * address instead of pushing it, so going back from the blank intake does not lead here.
 */
type JustMadeProps = { ticket: WorkOrder; paper: TicketPaper; onClose: () => void }

/** The customer waits for his paper, and the next one for his turn. */
function JustMade({ ticket: { id, number, device }, paper: { receipt }, onClose }: JustMadeProps) {
  const { c } = useTheme()
  const [{ autoReceipt }] = useDevicePrint()
  // Prints through the same function as the button below, if this device is set to print receipts
  // by itself. The ticket id in the key tells one ticket's receipt from the next.
  useAutomaticPrint({ key: `repair ${id}`, isOn: autoReceipt, print: receipt.print })
  return (
    <DoneCard title={`استُلم الجهاز، تذكرة رقم ${number}`} subtitle={device}>
      <Button
        variant="secondary"
        icon={<FlatIcon name="printer-minimalistic" size={20} color={c.ink} />}
        busy={Boolean(receipt.busy)}
        onPress={receipt.print}
      >
        اطبع إيصال الاستلام
      </Button>
      <View style={styles.foot}>
        <TextLink label="عرض التذكرة" onPress={onClose} />
        <TextLink
          label="تذكرة جديدة"
          onPress={() => router.replace({ pathname: '/repair/[id]', params: { id: 'new' } })}
        />
      </View>
    </DoneCard>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, padding: 16, paddingTop: 4 },
  foot: { flexDirection: 'row', justifyContent: 'space-between' },
})
