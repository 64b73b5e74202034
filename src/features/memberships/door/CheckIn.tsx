/** The door of a club: who is there, whether he may come in, and who has come today. */
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import { MembershipsGate } from '@/features/memberships/MembershipsGate'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCell } from '@/store/base/cell'
import { useCheckInsToday, useMemberBooks, useMemberSearch } from '@/store/views/memberships'
import { IconButton } from '@/ui/controls/IconButton'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Quiet } from '@/ui/panels/Panel'
import { PanelStack } from '@/ui/panels/PanelStack'
import { CameraScan, type ScanWords } from '@/ui/scanner/CameraScan'
import { prepareScanSound, releaseScanSound } from '@/ui/scanner/scanFeedback'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Answer } from './Answer'
import { type Door, openDoor } from './door'
import { VisitRow } from './VisitRow'

const TITLE = 'تسجيل الحضور'

const CARD_WORDS: ScanWords = {
  sub: 'وجّه الكاميرا إلى باركود بطاقة المشترك.',
  found: (name) => `المشترك: ${name}`,
  missing: 'لا يوجد مشترك بهذه البطاقة',
  done: 'تم',
}

/**
 * The search and the scan sound belong to DoorPage, beneath the gate, so they start only once the
 * gate draws its children.
 */
export function CheckIn() {
  return (
    <MembershipsGate title={TITLE}>
      <DoorPage />
    </MembershipsGate>
  )
}

/**
 * Holds the one door that the search box, the answer and the camera work on. A key changes the
 * door's cell and not this component's state, so typing doesn't redraw the whole page.
 */
function DoorPage() {
  const { c } = useTheme()
  // The function is passed, not called: React runs it for the first render and keeps the result.
  // Another door on a later render would lose the text and the pick.
  const [door] = useState(openDoor)
  const [isScanning, setScanning] = useState(false)
  const closeCamera = () => setScanning(false)
  // Prepared with the page and not with the camera, because an Enter in the search field sounds as
  // well. The returned function releases it when the page goes.
  useEffect(() => {
    prepareScanSound()
    return releaseScanSound
  }, [])

  // The door closes the camera only for a member about whom somebody must decide. After one who
  // walks in, or an unknown card, it stays open for the next scan.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        back
        action={
          <IconButton label="امسح بطاقة المشترك" onPress={() => setScanning(true)}>
            <FlatIcon name="camera" size={20} color={c.accentFg} />
          </IconButton>
        }
      />
      <SearchBox door={door} />
      <Today door={door} />
      {isScanning && (
        <CameraScan
          words={CARD_WORDS}
          onCode={(code) => door.scan(code, closeCamera)}
          onClose={closeCamera}
        />
      )}
      <ModuleTour id="checkin" />
    </Screen>
  )
}

/**
 * Reads the cell itself, so each key redraws this box. The submit behaviour keeps the focus in the
 * field, and the next card can be read without a touch.
 */
function SearchBox({ door }: { door: Door }) {
  const { text } = useCell(door.search)
  return (
    <TourAnchor id="checkin.search" style={styles.search}>
      <SearchField
        autoFocus
        placeholder="الاسم أو رقم الهاتف أو رقم البطاقة"
        aria-label="بحث عن مشترك"
        submitBehavior="submit"
        value={text}
        onChangeText={door.type}
        // A reader types faster than the screen follows, so what counts is the text that its Enter brings.
        onSubmitEditing={({ nativeEvent }) => door.submit(nativeEvent.text)}
      />
    </TourAnchor>
  )
}

function Today({ door }: { door: Door }) {
  // Until the visits are there the panel counts 0.
  const visits = useCheckInsToday() ?? NO_ROWS
  const areMembersLoaded = useMemberBooks() !== undefined
  // Runs one search ahead of the first visitor and drops its result; only the work done on the way
  // matters. It waits for the member books, and the timer lets the current drawing finish first.
  useEffect(() => {
    if (!areMembersLoaded) return
    // The first search puts thousands of names in order, which no queue should wait for.
    const timer = setTimeout(() => useMemberSearch.read('0'))
    // A page that is left before the timer fires does no search.
    return () => clearTimeout(timer)
  }, [areMembersLoaded])
  return (
    <PanelStack
      head={<Answer door={door} />}
      panels={[
        {
          key: 'today',
          tourId: 'checkin.today',
          head: { title: 'حضور اليوم', icon: 'user-check-rounded', count: visits.length },
          rows: visits.map((visit) => ({ key: visit.id, draw: () => <VisitRow visit={visit} /> })),
          empty: <Quiet>لم يُسجَّل حضور أحد اليوم بعد.</Quiet>,
        },
      ]}
    />
  )
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: 16, paddingBottom: 12 },
})
