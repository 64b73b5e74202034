/** Every custody of the business with what its holder has in hand, and how the site engineers have worked. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { useShopState } from '@/store/state/shopState'
import { useRoster } from '@/store/team/useRoster'
import { useSettingsLoaded } from '@/store/views/settings'
import { useCustodyStandings } from '@/store/views/sites'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { useAfterSheet } from '@/ui/sheets/ActionSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CustodyForm } from './CustodyForm'
import { CustodyRow } from './CustodyRow'
import { EngineersPanel } from './EngineersPanel'
import { useCustodyActions } from './useCustodyActions'

/**
 * Shared by the gate and the page header, so the title is the same whether or not the list is let
 * through.
 */
const TITLE = 'عهدة الموظفين'

/**
 * The list is a component of its own so that its hooks, which read standings and the roster, run
 * only if the gate renders it.
 */
export function Custodies() {
  return (
    <Gated can="manageExpenses" title={TITLE}>
      <CustodyList />
    </Gated>
  )
}

/**
 * Joins each custody's standing with the actions that can be recorded on it, and puts the
 * engineers' panel below. Opening a custody leads on to its page once it is saved.
 */
function CustodyList() {
  const { c } = useTheme()
  const standings = useCustodyStandings()
  // Undefined while it loads. The engineers' panel waits for it, but the form for a new custody
  // opens without it and takes the members in when they arrive.
  const roster = useRoster(useShopState().activeShopUid)
  const hasSettings = useSettingsLoaded()
  // While the app is being viewed as someone else, the button for a new custody is left out.
  const mayWrite = useViewAs() === null
  const recordOf = useCustodyActions()
  const afterSheet = useAfterSheet()
  const [isOpening, setOpening] = useState(false)
  // The push is handed to `afterSheet` instead of being run at once, because the form calls this
  // just before it closes; navigation has to wait for the sheet to be gone.
  const openPage = (id: string) =>
    afterSheet(() => router.push({ pathname: '/staff-custody/[id]', params: { id } }))

  // Rows stay undefined until the settings are loaded, even if the standings are there, so the
  // list isn't taken for an empty one. A count of 0 becomes undefined, which leaves the panel's
  // title without a number beside the empty text.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="ما في يد كل موظف من مال الشركة" back />
      <PanelList
        rows={hasSettings ? standings : undefined}
        keyOf={({ custody }) => custody.id}
        head={
          mayWrite ? (
            <View style={styles.head}>
              <Button
                icon={<LineIcon name="plus" stroke={2.6} color={c.accentInk} />}
                onPress={() => setOpening(true)}
              >
                عهدة جديدة
              </Button>
            </View>
          ) : null
        }
        panel={{ title: 'العهد', icon: 'wallet-money', count: standings?.length || undefined }}
        foot={<View style={styles.foot}>{roster && <EngineersPanel roster={roster} />}</View>}
        empty={
          <PanelEmpty
            title="لا عهد بعد"
            body="افتح عهدة لمهندس الموقع أو مسؤول المشتريات، ثم غذِّها من الخزينة. يصرف منها على المشاريع ويُرجع الباقي."
          />
        }
      >
        {(standing) => <CustodyRow {...standing} record={recordOf(standing.custody, standing)} />}
      </PanelList>
      {isOpening && <CustodyForm roster={roster} onSaved={openPage} onClose={() => setOpening(false)} />}
    </Screen>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 14 },
  foot: { paddingHorizontal: 16, paddingTop: 14 },
})
