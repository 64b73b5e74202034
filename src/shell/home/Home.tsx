/*
 * Puts the home page together and picks its body in two steps. Home first separates the site
 * engineer, who gets SiteWork, from everybody else, who gets a scrolling page; Body then chooses
 * between the personal, office and shop homes. The current day is read once at the top and handed
 * down, so the header and the body agree on it. The switcher, the notification prompt and the
 * loading bar lie outside that choice and are there for each role.
 */
import { type PropsWithChildren, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { formatDay, type IsoDay } from '@/core/values/days'
import { ShopSwitcher } from '@/features/account/tab/ShopSwitcher'
import { NotifyPrompt } from '@/features/notifications/NotifyPrompt'
import { useNotifyPrompt } from '@/features/notifications/useNotifyPrompt'
import { HomeTour } from '@/features/onboarding/tours/HomeTour'
import { PersonalHome } from '@/features/personal/home/PersonalHome'
import { SiteWork } from '@/features/projects/site/SiteWork'
import { FirstLoadBar, FirstLoadCard } from '@/features/sync/firstLoadNotices'
import { SyncPill } from '@/features/sync/SyncPill'
import { useSession } from '@/store/session/session'
import { useActingRole } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useInPersonalSpace } from '@/store/views/personal'
import { useHomeShape, useSetting, useSettingsLoaded } from '@/store/views/settings'
import { useDockRoom } from '@/ui/page/dock'
import { FadeTop } from '@/ui/page/FadeTop'
import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { closeSwipes } from '@/ui/rows/openRow'
import { GreetingHeader } from './GreetingHeader'
import { HomeNudges } from './nudges/HomeNudges'
import { OfficeHome } from './office/OfficeHome'
import { ShopHome } from './shop/ShopHome'
import { useCurrentHour } from './useCurrentHour'

/** The open business at a glance: who and where he is, what wants an answer, then the body that suits the trade. */
export function Home() {
  const { top } = useSafeAreaInsets()
  // The tour receives this same number, so its idea of where the content begins must change
  // together with the padding. An inset of 47 gives 63.
  const headTop = top + 16
  const topRoom = { paddingTop: headTop }
  // Lets the tour move the page to the part it is explaining. It is null while SiteWork is shown,
  // since no ScrollView is mounted then, hence the optional call.
  const page = useRef<ScrollView>(null)
  const dockRoom = useDockRoom()
  const today = useCurrentDay()
  const { role, roleKnown } = useActingRole()
  const [isSwitching, setSwitching] = useState(false)
  const prompt = useNotifyPrompt()
  // Built once for both branches, which wrap it differently: the engineer's in a plain View that
  // brings its own top padding, the other in an anchor that the tour can point at.
  const head = (
    <>
      <Greeting today={today} onPress={() => setSwitching(true)} />
      <FirstLoadCard />
    </>
  )
  return (
    <Screen>
      <FadeTop>
        {/* The money of the business is not shown to somebody who works on its sites. */}
        {roleKnown && role === 'engineer' ? (
          <SiteWork aboveTabs head={<View style={[styles.head, topRoom]}>{head}</View>} />
        ) : (
          <ScrollView
            ref={page}
            contentContainerStyle={[styles.page, topRoom, { paddingBottom: dockRoom }]}
            showsVerticalScrollIndicator={false}
            onScrollBeginDrag={closeSwipes}
          >
            <TourAnchor id="home.top" style={styles.head}>
              {head}
            </TourAnchor>
            <HomeNudges />
            <Body today={today}>
              <HomeTour top={headTop} scrollTo={(y) => page.current?.scrollTo({ y, animated: false })} />
            </Body>
          </ScrollView>
        )}
      </FadeTop>
      <FirstLoadBar />
      <ShopSwitcher visible={isSwitching} onClose={() => setSwitching(false)} />
      <NotifyPrompt visible={prompt.show} done={prompt.dismiss} />
    </Screen>
  )
}

function Greeting({ today, onPress }: { today: IsoDay; onPress: () => void }) {
  // Calling hooks inside the props is sound here because nothing returns or branches before them.
  // Being read in this component, the session, the settings and the hour re-render the header and
  // not the whole page.
  return (
    <GreetingHeader
      user={useSession().user}
      shopName={useSetting('merchantName').trim()}
      logo={useSetting('logo')}
      dateLabel={formatDay(today, useSetting('dateFormat'))}
      hour={useCurrentHour()}
      trailing={<SyncPill />}
      onPress={onPress}
      wallet={useInPersonalSpace()}
    />
  )
}

function Body({ today, children: tour }: PropsWithChildren<{ today: IsoDay }>) {
  // Both are read before the first return, so that the order of hooks stays the same when the user
  // changes space.
  const shape = useHomeShape()
  const isLoaded = useSettingsLoaded()
  // This comes before the wait for the settings, because the personal home does not depend on the
  // shape of a business.
  if (useInPersonalSpace()) return <PersonalHome today={today} />
  // The defaults would draw a shop's home, only to swap it for an office's a moment later.
  if (!isLoaded) return <Loading />
  // The tour is mounted beside a finished business body, so it does not appear in the personal
  // space or during loading.
  return (
    <>
      {shape === 'office' ? <OfficeHome today={today} /> : <ShopHome today={today} />}
      {tour}
    </>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16 }, head: { gap: 14 } })
