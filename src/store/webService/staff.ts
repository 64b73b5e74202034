/**
 * Accounts that an owner makes for his staff, who sign in with a phone number and a password.
 * Some answers hold that password: never log or store one.
 */
import type { StaffRole } from '@/core/team/membership'
import { getFirebaseAuth, signInWithCustomToken } from '@/platform/signIn/auth'
import { shopUid } from '@/store/writes/paths'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { askService, ServiceError } from './askService'

export type NewStaff = {
  readonly phone: string
  readonly name: string
  readonly role: StaffRole
  readonly email?: string
}

export type CreatedStaff = {
  /** As the service keeps it: "+218…". */
  readonly phone: string
  /** Absent when he has an account already, whose password stays. */
  readonly password?: string
  readonly alreadyMember: boolean
}

export type ResetPassword = { readonly password: string; readonly phone?: string; readonly email?: string }

export async function createStaffAccount(fields: NewStaff): Promise<CreatedStaff> {
  const { phone, password, alreadyMember } = await askForTeam<CreatedStaff>('/api/staff', fields)
  return { phone: phone ?? fields.phone, password, alreadyMember: alreadyMember === true }
}

/** With a `phone`, that becomes the number that he signs in with. */
export async function resetStaffPassword(uid: string, phone?: string): Promise<ResetPassword> {
  const answer = await askForTeam<ResetPassword>('/api/staff/reset', {
    uid,
    phone: phone?.trim() || undefined,
  })
  if (!answer.password) throw new ServiceError('failed')
  return { ...answer, password: answer.password }
}

/** `hasPassword` tells that the password he has now works with the new number. */
export async function setStaffPhone(uid: string, phone: string): Promise<{ hasPassword: boolean }> {
  const { hasPassword } = await askForTeam<{ hasPassword: boolean }>('/api/staff/phone', { uid, phone })
  return { hasPassword: hasPassword === true }
}

export async function signInWithStaffPassword(phone: string, password: string): Promise<void> {
  const body = { phone, password }
  const { token = '' } = await askService<{ token: string }>('/api/staff/login', { as: 'nobody', body })
  await signInWithCustomToken(getFirebaseAuth(), token)
}

function askForTeam<Answer extends object>(path: string, fields: object): Promise<Partial<Answer>> {
  refuseWhileViewing()
  return askService<Answer>(path, { body: { shop: shopUid(), ...fields } })
}
