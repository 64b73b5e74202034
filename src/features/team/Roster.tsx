/*
 * Shows the team of one business and lets a viewer who is set over others change it. The rows come
 * from useMembers, which adds the owner where he has no row, and each row is joined with account
 * details and project names before it is drawn. A change of role is written straight from here,
 * while the other offers go through useMemberActions, whose sheets are drawn at the foot. A
 * counter of changes feeds the key under which details and invites are read, so both can follow
 * what was done on the page.
 */
import { useReducer, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import {
  isOwnerRow,
  type RosterActor,
  type ShopMembership,
  type StaffRole,
  staffRolesFor,
} from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import { DEMO_ACTOR, useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { saveMembership } from '@/store/team/rosterWrites'
import { useRoster } from '@/store/team/useRoster'
import { useProjects } from '@/store/views/projects'
import { useMemberDetails } from '@/store/webService/memberDetails'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Group } from '@/ui/settings/Group'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AddStaffSheet } from './AddStaffSheet'
import { Invites } from './Invites'
import { MemberRow } from './MemberRow'
import { memberOffers } from './memberOffers'
import { useMemberActions } from './useMemberActions'
import { memberName } from './wording'

type RosterProps = { shopUid: string; viewer: RosterActor }

/** The members of one business, and for whoever may bring people in, the two ways to do it. */
export function Roster({ shopUid, viewer }: RosterProps) {
  const { c } = useTheme()
  // The roles that this viewer may give. An empty list means he may not hire, which hides the add
  // button and the invites and leaves the account details unread.
  const roles = staffRolesFor(viewer.role)
  const mayHire = roles.length > 0
  const members = useMembers(shopUid, viewer)
  // The count only goes up, so each call makes a new refreshKey, as from '3:0' to '3:1', even when
  // the number of members stays the same. A join moves the first part instead, from '3:1' to
  // '4:1'.
  const [changes, noteChange] = useReducer((count: number) => count + 1, 0)
  // Somebody who joins while the page is open has used an invite, and brings an account that is not read yet.
  const refreshKey = `${members?.length}:${changes}`
  // With undefined as the business there is nobody to ask about: that is so for a viewer who may
  // not hire, and until the members are read. A member without details still gets his row, and
  // memberOffers treats him as one whose account may be managed.
  const people = useMemberDetails(mayHire && members ? shopUid : undefined, refreshKey)
  // While the projects are not there yet, new Map(undefined) is simply empty. Ids without a name
  // fall out in the flatMap below: with only 'villa' known, ['gone', 'villa'] gives one name.
  const projectNames = new Map(useProjects()?.map(({ id, name }) => [id, name]))
  const actions = useMemberActions(noteChange)
  const [error, setError] = useState<string>()
  const [isAdding, setAdding] = useState(false)

  const changeRole = (member: ShopMembership, role: StaffRole) => {
    // One error serves all the rows, so an earlier refusal is cleared first, and the new text
    // names the member it is about.
    setError(undefined)
    // The promise is not awaited, so the catch is needed: without it a refused write would be an
    // unhandled rejection and the user would see nothing.
    saveMembership(shopUid, { uid: member.uid, role }).catch((failure) =>
      setError(refusalText(failure, `تعذّر تغيير دور ${memberName(member)}. لم يتغيّر.`)),
    )
  }

  // Must stay below the hooks above, which React needs to run in the same order on each render.
  // Undefined means not read yet; an empty list goes on, and `every` then holds, so a viewer who
  // may hire sees the note about having nobody.
  if (!members) return <LoadingCard />
  return (
    <View style={styles.roster}>
      <RefusalNote text={error} />
      {members.length > 0 && (
        <Group>
          {members.map((member, index) => (
            <MemberRow
              key={member.uid}
              member={member}
              details={people[member.uid]}
              isMe={member.uid === viewer.uid}
              offers={memberOffers(viewer, member, people[member.uid])}
              roles={roles}
              projectNames={member.projects?.flatMap((id) => projectNames.get(id) ?? []) ?? NO_ROWS}
              onOffer={(offer) => actions.run(offer, member)}
              onRole={(role) => changeRole(member, role)}
              divided={index > 0}
            />
          ))}
        </Group>
      )}
      {mayHire && (
        <>
          {members.every(({ uid }) => uid === viewer.uid) && (
            <Card>
              <Text bold align="center">
                لا أحد معك في الفريق بعد
              </Text>
              <Muted align="center">أضف من يعمل معك، فيبيع من هاتفه ويُسجَّل كل شيء باسمه.</Muted>
            </Card>
          )}
          <Button
            icon={<FlatIcon name="user-plus-rounded" size={20} color={c.accentInk} />}
            onPress={() => setAdding(true)}
          >
            أضف موظفًا
          </Button>
          <Invites roles={roles} refreshKey={refreshKey} />
        </>
      )}
      {isAdding && <AddStaffSheet roles={roles} onAdded={noteChange} onClose={() => setAdding(false)} />}
      {actions.sheets}
    </View>
  )
}

/** The owner first, then in the order in which they joined: a change of role or name moves nobody. */
function useMembers(shopUid: string, viewer: RosterActor): readonly ShopMembership[] | undefined {
  // Undefined until the roster is read. That is passed on as it is, so that the owner is not drawn
  // alone for a moment as if he had no team.
  const rows = useRoster(shopUid)
  const { user } = useSession()
  const isDemo = useDemo()
  if (!rows) return undefined

  // An owner has no row in his first business, so there he is drawn from the session.
  const isMissing = viewer.uid === shopUid && !rows.some(({ uid }) => uid === shopUid)
  // Has the shape of a stored row but is never written here. It carries no joinedAt and needs
  // none, because it is put before the sorted rows and not sorted among them.
  const himself: ShopMembership = {
    uid: shopUid,
    shopUid,
    role: 'owner',
    name: isDemo ? DEMO_ACTOR.name : (user?.displayName ?? undefined),
    email: isDemo ? undefined : (user?.email ?? undefined),
  }
  // The rows are copied before sorting, because sort works in place and the array belongs to
  // useRoster.
  return [...(isMissing ? [himself] : []), ...[...rows].sort(bySeniority)]
}

function bySeniority(a: ShopMembership, b: ShopMembership): number {
  // With a cashier as `a` and the owner as `b`, the first part is 1 - 0 = 1, which puts the owner
  // ahead. Two members of the staff give 0, and only then does the time of joining decide.
  return Number(isOwnerRow(b)) - Number(isOwnerRow(a)) || compareText(a.joinedAt, b.joinedAt)
}

const styles = StyleSheet.create({ roster: { gap: 12 } })
