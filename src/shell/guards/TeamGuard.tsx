import { router, usePathname } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { addressOf, PAGES } from '@/core/pages'
import { staffRows } from '@/core/team/membership'
import { SignOutLink } from '@/features/account/phone/SignOutLink'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { useShopState } from '@/store/state/shopState'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { TextLink } from '@/ui/forms/TextLink'
import { Covered } from '@/ui/page/Covered'
import { EmptyState } from '@/ui/page/EmptyState'
import { Screen } from '@/ui/page/Screen'
import { isWithinRoute } from './spaceRoutes'

const HIS_OWN_PAGES = PAGES.filter(({ signedOut, ownAccount }) => signedOut || ownAccount)

/**
 * An account that an owner made for his staff has no book of its own. Once it is taken off the team, whatever it
 * wrote would lie where nobody looks, so it is shown the way back into a team instead.
 */
export function TeamGuard({ children }: PropsWithChildren) {
  const path = usePathname()
  const isOut = useIsBetweenTeams()
  const isOpen = HIS_OWN_PAGES.some((page) => isWithinRoute(path, addressOf(page.path)))
  return <Covered by={isOut && !isOpen && <NoTeamPage />}>{children}</Covered>
}

/** Right after signing in he is in his own book too, until the team that he works in has been chosen. */
function useIsBetweenTeams(): boolean {
  const userUid = useSession().user?.uid
  const { activeShopUid, memberships, ownHidden } = useShopState()
  const isInOwn = userUid !== undefined && activeShopUid === userUid
  const hasTeam = !memberships || staffRows(memberships).length > 0
  return useStaffOnly() && isInOwn && (!hasTeam || ownHidden)
}

function NoTeamPage() {
  const [other] = staffRows(useShopState().memberships)
  return (
    <Screen style={[StyleSheet.absoluteFill, styles.page]}>
      {other ? (
        <EmptyState
          icon="key"
          title="لم تعد في ذلك الفريق"
          body="ما سجّلته يبقى في دفتره. وما زلت تعمل في نشاط آخر."
          action={`افتح «${other.shopName || 'النشاط'}»`}
          onAction={() => chooseShop(other.shopUid, other.shopName)}
        />
      ) : (
        <EmptyState
          icon="key"
          title="لست في فريق أي نشاط الآن"
          body="حسابك أنشأه صاحب نشاط لموظفيه، ولا دفتر له وحده. اطلب منه أن يضيفك برقم هاتفك، أو أن يعطيك رمز دعوة."
          action="أدخل رمز الدعوة"
          onAction={() => router.push('/join')}
        />
      )}
      <View style={styles.links}>
        <View>
          <TextLink label="ملفي الشخصي" tone="soft" onPress={() => router.push('/settings/profile')} />
        </View>
        <SignOutLink />
      </View>
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { justifyContent: 'center' },
  links: { alignItems: 'center', gap: 12 },
})
