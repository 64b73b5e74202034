/**
 * The guards stop a user on a page that his rights do not cover, or that belongs to the other space.
 * Nothing navigates by itself. A page that was open stays mounted under the refusal, which lifts when its reason has gone.
 */
import { router, usePathname } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'

import { gateFor } from '@/core/team/routeGates'
import { isPersonal } from '@/core/trade/businessTypes'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import type { PictureName } from '@/ui/icons/Icon3D'
import { Covered } from '@/ui/page/Covered'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { spaceRefuses } from './spaceRoutes'

/**
 * The header names the page at the top; the other fields go together into the empty state below
 * it.
 */
type Refusal = {
  readonly header: string
  readonly icon: PictureName
  readonly title: string
  readonly body: string
}

/**
 * The header is left out because it depends on the page: RouteGuard takes it from the gate that
 * refused.
 */
const NOT_ALLOWED: Omit<Refusal, 'header'> = {
  icon: 'lock',
  title: 'هذه الشاشة ليست ضمن صلاحياتك',
  body: 'صلاحيات حسابك في هذا النشاط لا تشمل هذه الشاشة. يستطيع صاحب النشاط أو الشريك تغييرها من «الفريق».',
}

const FOR_BUSINESSES: Refusal = {
  header: 'محفظتي',
  icon: 'wallet',
  title: 'هذه الصفحة للأنشطة التجارية',
  body: 'أنت في «محفظتي»، وهي مساحة منفصلة لا تختلط بدفاتر أنشطتك. انتقل إلى نشاطك من صورتك أعلى الرئيسية.',
}

const FOR_THE_PERSONAL_SPACE: Refusal = {
  header: 'هذه الصفحة',
  icon: 'lock',
  title: 'هذه الصفحة لمساحة «محفظتي»',
  body: 'مالك الشخصي في مساحة منفصلة. افتحها من صورتك أعلى الرئيسية.',
}

/**
 * Gives undefined while the settings are not there, which SpaceGuard must tell apart from false.
 */
const isPersonalOpen = ({ settings }: StoreSnapshot) => settings && isPersonal(settings)

/**
 * Refuses only once the role is known. Before that the capabilities may not be the user's real
 * ones, and a page he may open would flash a refusal.
 */
export function RouteGuard({ children }: PropsWithChildren) {
  const { roleKnown } = useActingRole()
  const gate = gateFor(usePathname(), useCapabilities())
  return (
    <Refusing refusal={roleKnown && gate ? { ...NOT_ALLOWED, header: gate.title } : undefined}>
      {children}
    </Refusing>
  )
}

export function SpaceGuard({ children }: PropsWithChildren) {
  const path = usePathname()
  const inPersonalSpace = useData(isPersonalOpen)
  // An unknown space refuses nothing. Only after the settings have arrived is the path compared
  // with the space that is open.
  const isRefused = inPersonalSpace !== undefined && spaceRefuses(path, inPersonalSpace)
  // Names the space that the page belongs to, not the one the user is in: inside the personal
  // space the refused page is one for businesses. While the space is unknown the second text is
  // picked but not used.
  const refusal = inPersonalSpace ? FOR_BUSINESSES : FOR_THE_PERSONAL_SPACE
  return <Refusing refusal={isRefused ? refusal : undefined}>{children}</Refusing>
}

/**
 * Shared by both guards, so that each has only to decide whether to refuse and with which words.
 * An undefined refusal leaves the page uncovered.
 */
function Refusing({ refusal, children }: PropsWithChildren<{ refusal: Refusal | undefined }>) {
  return <Covered by={refusal && <RefusalPage {...refusal} />}>{children}</Covered>
}

/**
 * The button replaces the refused page with the home page instead of putting home on top of it, so
 * going back does not lead to the refusal again.
 */
function RefusalPage({ header, ...words }: Refusal) {
  return (
    <Screen style={StyleSheet.absoluteFill}>
      <PageHeader title={header} back />
      <EmptyState {...words} action="الرئيسية" onAction={() => router.replace('/home')} />
    </Screen>
  )
}
