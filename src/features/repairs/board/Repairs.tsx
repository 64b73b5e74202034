/** The workshop's board: every device that is in for repair, by how far it has come. */
import { router } from 'expo-router'
import { memo, useDeferredValue, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { WorkOrderBoard } from '@/core/repairs/repairBoard'
import { TICKET } from '@/core/repairs/words'
import {
  STATUS_LABEL,
  WORK_ORDER_STATUSES,
  type WorkOrder,
  type WorkOrderStatus,
} from '@/core/repairs/workOrders'
import { counted } from '@/core/values/counted'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useRepairBoard, useTicketFigures } from '@/store/views/repairs'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { FormBar } from '@/ui/forms/FormBar'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TicketCard } from './TicketCard'
import { useRepairActions } from './useRepairActions'

const TITLE = 'الصيانة'

const SWITCHED_OFF = {
  icon: 'setting',
  title: 'الصيانة غير مفعّلة',
  body: 'فعّل «الصيانة» من «نوع النشاط» في الإعدادات.',
} as const

/**
 * The statuses of a device that is still in the workshop, which is each one but 'delivered'. Their
 * order here is also the order of the groups in the open list.
 */
const OPEN = ['received', 'checking', 'waiting', 'ready'] as const

/**
 * 'open' shows the four OPEN statuses together, any other value shows that status alone.
 */
type Segment = 'open' | WorkOrderStatus

/**
 * Joins the groups status by status, so received tickets come first and ready ones last, each
 * group in the board's own order. Groups of 2, 0, 1 and 3 give 6 rows.
 */
const openTicketsOf = (board: WorkOrderBoard) => OPEN.flatMap((status) => board[status])

const addTicket = () => router.push({ pathname: '/repair/[id]', params: { id: 'new' } })

const NO_TICKETS = {
  icon: 'setting',
  title: 'لا توجد أجهزة في الصيانة',
  body: 'سجّل كل جهاز تستلمه للإصلاح بتذكرة.',
  action: 'تذكرة جديدة',
  onAction: addTicket,
} as const

/**
 * The board is read in Workshop and not here, so that its hook runs only once both gates draw
 * their children.
 */
export function Repairs() {
  return (
    <Gated can="sell" title={TITLE}>
      <ModuleGate module="repairs" title={TITLE} off={SWITCHED_OFF}>
        <Workshop />
      </ModuleGate>
    </Gated>
  )
}

function Workshop() {
  // The query is fixed to the empty string, so the choice between the empty page and the board,
  // and the count in the header, do not change with what is typed in the search field.
  const board = useRepairBoard('')

  if (!board) return <StatePage title={TITLE} />
  // Looks at every status, delivered ones included: a workshop that has handed everything back
  // still gets its board and not the page for a first ticket.
  if (WORK_ORDER_STATUSES.every((status) => board[status].length === 0)) {
    return <StatePage title={TITLE} empty={NO_TICKETS} />
  }
  return <Board all={board} />
}

function Board({ all }: { all: WorkOrderBoard }) {
  const { c } = useTheme()
  // The field shows this value at once, while Tickets gets a deferred copy of it. In the urgent
  // render that copy is still the old text, so memo lets the list skip that render. Without memo
  // the list would be drawn on each key press before the letter could appear.
  const [query, setQuery] = useState('')

  return (
    <Screen>
      <PageHeader
        back
        title={TITLE}
        subtitle={`${counted(openTicketsOf(all).length, TICKET)} في الصيانة الآن`}
      />
      <TourAnchor id="repairs.search" style={styles.search}>
        <SearchField
          aria-label="ابحث في الصيانة"
          placeholder="ابحث بالاسم أو الهاتف أو رقم التذكرة أو IMEI"
          autoCorrect={false}
          value={query}
          onChangeText={setQuery}
        />
      </TourAnchor>
      <Tickets query={useDeferredValue(query)} />
      <FormBar>
        <TourAnchor id="repairs.new">
          <Button icon={<LineIcon name="plus" stroke={2.6} color={c.accentInk} />} onPress={addTicket}>
            تذكرة جديدة
          </Button>
        </TourAnchor>
      </FormBar>
      <ModuleTour id="repairs" />
    </Screen>
  )
}

/** The letters appear in the field before the list is drawn anew. */
const Tickets = memo(({ query }: { query: string }) => {
  // Kept here and not in the options, so the chosen segment stays while the query changes.
  const [segment, setSegment] = useState<Segment>('open')
  // Already narrowed by the query, so the counts in the segments are those of the matches, unlike
  // the count in the header.
  const found = useRepairBoard(query)
  if (!found) return null
  const open = openTicketsOf(found)
  // With matches of 2, 0, 1 and 3 in the open statuses and 5 delivered, the first segment says 6
  // and the one for 'delivered' says 5.
  const options = [
    { value: 'open', label: `في الصيانة ${open.length}` } as const,
    ...WORK_ORDER_STATUSES.map((status) => ({
      value: status,
      label: `${STATUS_LABEL[status]} ${found[status].length}`,
    })),
  ]
  return (
    <>
      <Segmented options={options} value={segment} onChange={setSegment} />
      <RecordList
        rows={segment === 'open' ? open : found[segment]}
        keyOf={keyOf}
        question={`${segment} ${query}`}
        tourId="repairs.list"
        empty={
          <Card>
            <Muted align="center">
              {query.trim() ? 'لا توجد تذكرة تطابق البحث.' : 'لا توجد أجهزة في هذه الحالة.'}
            </Muted>
          </Card>
        }
      >
        {drawTicket}
      </RecordList>
    </>
  )
})

/**
 * Stands outside the component, as drawTicket does, so the list gets the same function on each
 * render.
 */
const keyOf = ({ id }: WorkOrder) => id

const drawTicket = (ticket: WorkOrder) => <BoardRow ticket={ticket} />

/**
 * A component of its own because the figures of one ticket come from a hook, which a function
 * called once for each row could not use.
 */
function BoardRow({ ticket }: { ticket: WorkOrder }) {
  const figures = useTicketFigures(ticket)
  const recordOf = useRepairActions()
  // Until there are figures the card is drawn with 0 days and not late, so the row does not wait
  // for them.
  return (
    <View style={styles.row}>
      <TicketCard
        ticket={ticket}
        days={figures?.days ?? 0}
        late={figures?.late ?? false}
        record={recordOf(ticket)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: 16 },
  row: { paddingBottom: 10 },
})
