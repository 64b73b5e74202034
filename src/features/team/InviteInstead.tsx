/*
 * Creates an invite for the given role and then shows it as a row that can be shared. Until an
 * invite has been found, the component stays at its button, with any error above it.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { StaffRole } from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import { createInvite, type InviteEntry, inviteError, listInvites } from '@/store/webService/invites'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { InviteRow } from './InviteRow'
import { NOT_CREATED } from './Invites'
import { isFinished } from './wording'

type InviteInsteadProps = { role: StaffRole; onCreated: () => void }

/** For somebody whose number has an account that the owner cannot simply add: he joins with it himself. */
export function InviteInstead({ role, onCreated }: InviteInsteadProps) {
  const [invite, setInvite] = useState<InviteEntry>()
  const { isBusy, error, submit } = useSubmit((failure) => inviteError(failure, NOT_CREATED))

  const create = async () => {
    // The result of the call is not used; the row's data comes from the list read afterwards.
    // onCreated stands between the two, so the parent knows of the invite even when that read
    // fails.
    await createInvite(role)
    onCreated()
    setInvite(await newestInvite(role))
  }

  if (invite) {
    return (
      <Card style={styles.card}>
        <Muted>أرسل له هذا الرمز. يدخل بحسابه، ثم يكتبه في «انضم إلى نشاط».</Muted>
        <InviteRow invite={invite} />
      </Card>
    )
  }
  return (
    <>
      <Muted>إن كان الرقم رقمه فعلًا، فادعُه لينضم بحسابه هو.</Muted>
      <RefusalNote text={error} />
      <Button variant="secondary" busy={isBusy} onPress={() => submit(create)}>
        أنشئ له رمز دعوة
      </Button>
    </>
  )
}

async function newestInvite(role: StaffRole): Promise<InviteEntry | undefined> {
  // The filter makes a new array, so the sort below does not reorder the list that was received.
  // The latest expiry stands for the newest: of two open codes that end on the 8th and the 10th,
  // the second is taken. With none open the result is undefined.
  const open = (await listInvites()).filter((invite) => invite.role === role && !isFinished(invite))
  return open.sort((a, b) => compareText(b.expiresAt, a.expiresAt))[0]
}

const styles = StyleSheet.create({ card: { gap: 12 } })
