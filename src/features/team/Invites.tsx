/*
 * Lists the invites, creates new ones for a chosen role and revokes old ones. The server's list is
 * the source of what is shown: a change that succeeds is followed by a fresh read, and no row is
 * added or removed locally. A new refreshKey starts the same read from outside.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { StaffRole } from '@/core/team/membership'
import { useDemo } from '@/store/demo/demoMode'
import {
  createInvite,
  type InviteEntry,
  inviteError,
  listInvites,
  revokeInvite,
} from '@/store/webService/invites'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { QuietLink } from '@/ui/forms/QuietLink'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Muted } from '@/ui/text/Muted'
import { InviteRow } from './InviteRow'
import { likeliestRole, RolePicker } from './RolePicker'
import { isFinished } from './wording'

type InvitesProps = {
  roles: readonly StaffRole[]
  /** Another value reads the invites again. */
  refreshKey: string
}

/**
 * Shared with InviteInstead, so creating an invite fails with the same words in both places.
 */
export const NOT_CREATED = 'تعذّر إنشاء الدعوة. تأكد من الاتصال ثم حاول مجددًا.'
const NOT_REVOKED = 'تعذّر إلغاء الدعوة، وما زال رمزها يعمل. تأكد من الاتصال ثم حاول مجددًا.'

/** The codes by which somebody joins with an account of his own. */
export function Invites({ roles, refreshKey }: InvitesProps) {
  const { invites, hasFailed, read } = useInvites(refreshKey)
  // Both hooks must run on every render, so they are called here and not inside the condition
  // below. While viewing as somebody else or in a demo, a failed read offers no retry.
  const [isViewing, isDemo] = [useViewAs() !== null, useDemo()]
  const [role, setRole] = useState(likeliestRole(roles))
  // Two separate submissions, so each error appears by its own action and a revocation does not
  // make the create button busy.
  const creation = useSubmit((failure) => inviteError(failure, NOT_CREATED))
  const revocation = useSubmit((failure) => inviteError(failure, NOT_REVOKED))

  // The read runs only after the invite was made. It catches its own failure, so a list that
  // cannot be read is not reported as an invite that was not created.
  const create = () => creation.submit(() => createInvite(role).then(read))
  const revoke = (code: string) => revocation.submit(() => revokeInvite(code).then(read))

  return (
    <View style={styles.section}>
      <SectionTitle>الدعوات</SectionTitle>
      <Card style={styles.card}>
        <Muted>لمن يدخل بحسابه هو: أرسل له رمزًا يُستخدم مرة واحدة، فينضم بالدور الذي تختاره.</Muted>
        <RolePicker label="دور المدعو" roles={roles} value={role} onChange={setRole} />
        <RefusalNote text={creation.error} />
        <Button variant="secondary" busy={creation.isBusy} onPress={create}>
          أنشئ رمز دعوة
        </Button>
        <RefusalNote text={revocation.error} />
        {invites.map((invite) => (
          <InviteRow key={invite.code} invite={invite} onRevoke={() => revoke(invite.code)} />
        ))}
        {hasFailed && !isViewing && !isDemo && (
          <QuietLink lead="تعذّرت قراءة الدعوات." label="حاول مجددًا" onPress={read} />
        )}
      </Card>
    </View>
  )
}

/** Those that can still be used come first. A read that fails keeps what the last one brought. */
function useInvites(refreshKey: string) {
  const [invites, setInvites] = useState<readonly InviteEntry[]>([])
  const [hasFailed, setFailed] = useState(false)
  const lastRead = useRef(0)

  const read = useCallback(async () => {
    // Reads may overlap, and only the latest may write. If read 1 is slow and read 2 starts, the
    // counter is 2, so read 1 finds 1 !== 2 and is dropped, whether it failed or not.
    const thisRead = ++lastRead.current
    // Failure becomes undefined, which keeps it apart from an empty list: an empty array is
    // truthy, so it clears the error and empties the rows.
    const found = await listInvites().catch(() => undefined)
    if (thisRead !== lastRead.current) return
    setFailed(!found)
    // An open invite counts 0 and a finished one 1, so open ones go first; the sort is stable and
    // keeps the received order within each group.
    if (found) setInvites([...found].sort((a, b) => Number(isFinished(a)) - Number(isFinished(b))))
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is there only to ask for another read
  useEffect(() => void read(), [read, refreshKey])

  return { invites, hasFailed, read }
}

const styles = StyleSheet.create({ section: { marginTop: 10 }, card: { gap: 12 } })
