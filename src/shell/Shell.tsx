/*
 * Puts the app together in one tree. The navigator sits innermost, and the guard furthest out has
 * the last word: while RestoreGuard covers its children, whatever TeamGuard, SpaceGuard or
 * RouteGuard would show lies beneath it. The switch cover, the notices and the chooser are
 * siblings after the guards, so they can appear over a refusal too. ViewAsBar stands outside the
 * touch root, because it reports its height here and the root moves down by that much.
 */
import { StatusBar } from 'expo-status-bar'
import { useState } from 'react'

import { PhoneGate } from '@/features/account/phone/PhoneGate'
import { PendingBusinessType } from '@/features/onboarding/businessType/PendingBusinessType'
import { BusinessChooser } from '@/shell/business/BusinessChooser'
import { BusinessGuard } from '@/shell/business/BusinessGuard'
import { RemovedNotice } from '@/shell/business/RemovedNotice'
import { ShopSwitchCover } from '@/shell/business/ShopSwitchCover'
import { VIEW_AS_BAND, ViewAsBar } from '@/shell/business/ViewAsBar'
import { RouteGuard, SpaceGuard } from '@/shell/guards/guards'
import { RestoreGuard } from '@/shell/guards/RestoreGuard'
import { TeamGuard } from '@/shell/guards/TeamGuard'
import { ThemeSync } from '@/shell/runners/ThemeSync'
import { LateNews, LateRunners, LateTourHelp, LateUpdates } from '@/shell/start/LateRunners'
import { useScreenPreload } from '@/shell/start/preloadScreens'
import { SplashGate } from '@/shell/start/SplashGate'
import { useViewAs } from '@/store/writes/viewAs'
import { FlowTouchRoot } from '@/ui/flow/FlowTouchRoot'
import { PartingWord } from '@/ui/notices/PartingWord'
import { RowMenuHost } from '@/ui/rows/menu'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RootStack } from './RootStack'

/** The workers, the pages and what lies over them. A later piece lies above an earlier one. */
export function Shell() {
  const { c, isDark } = useTheme()
  const isViewing = useViewAs() !== null
  // The bar is positioned absolutely and takes no room of its own, so the pages need this margin.
  // It starts as the constant and then follows what the bar measures: if two lines of text make
  // the bar 60 high, the margin becomes 60. Without a viewed member it is 0, whatever was measured
  // last.
  const [band, setBand] = useState(VIEW_AS_BAND)
  useScreenPreload()

  return (
    <>
      <SplashGate />
      <ThemeSync />
      <LateRunners />
      <PendingBusinessType />
      <StatusBar style={isDark ? 'light' : 'dark'} />
      <FlowTouchRoot style={{ backgroundColor: c.paper, marginTop: isViewing ? band : 0 }}>
        <PhoneGate>
          <RestoreGuard>
            <TeamGuard>
              <SpaceGuard>
                <RouteGuard>
                  <LateTourHelp>
                    <RootStack />
                  </LateTourHelp>
                </RouteGuard>
              </SpaceGuard>
            </TeamGuard>
          </RestoreGuard>
          <ShopSwitchCover />
          <RemovedNotice />
          <BusinessChooser />
          <BusinessGuard />
          <LateNews />
          <PartingWord />
          <RowMenuHost />
        </PhoneGate>
      </FlowTouchRoot>
      <ViewAsBar onBand={setBand} />
      <LateUpdates />
    </>
  )
}
