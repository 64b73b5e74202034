/*
 * Lays out the page with the open business's team and the card for joining another. It collects
 * the acting user, his role and the open business from the stores, and hands them to Roster only
 * once all are known. Which section comes first depends on the businesses he belongs to.
 */
import { StyleSheet, View } from 'react-native'

import { useOpenShop } from '@/store/session/openShop'
import { useSession } from '@/store/session/session'
import { useActingUid } from '@/store/team/capabilities'
import { useShops } from '@/store/views/shops'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { JoinCard } from './JoinCard'
import { Roster } from './Roster'

/** The open business's team, and the way into somebody else's. */
export function Team() {
  const { user } = useSession()
  const { isOwnShop, shops, role, roleKnown } = useShops()
  const uid = useActingUid()
  const shopUid = useOpenShop()

  // Joining changes the order of the two, and their keys keep the card's confirmation through it.
  const join = <JoinCard key="join" isOwnShop={isOwnShop} />
  // Waits for roleKnown so that nobody is shown offers by a role that is not settled. The key on
  // Roster is the business: opening another one mounts it afresh, so no error or open sheet is
  // carried over.
  const team = (
    <View key="team">
      <SectionTitle>الفريق</SectionTitle>
      {shopUid && uid && roleKnown ? (
        <Roster key={shopUid} shopUid={shopUid} viewer={{ uid, role }} />
      ) : (
        <LoadingCard />
      )}
    </View>
  )

  // Somebody with only his own business may be here to join one, so the card leads. With a second
  // business, or inside somebody else's, the team does.
  const sections = isOwnShop && shops.length === 1 ? [join, team] : [team, join]
  return (
    <Screen>
      <PageHeader back title="الحساب والفريق" subtitle={user?.email} />
      <ColumnScroll underHeader>
        <View style={styles.sections}>{sections}</View>
      </ColumnScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ sections: { gap: 22 } })
