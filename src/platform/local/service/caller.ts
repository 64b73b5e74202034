/** Who calls the service, for which business, and whether he has called too often. */
import type { Member } from '@/core/team/accessWords'
import { memberOf } from '@/platform/local/access/member'
import { countAttempt, type Limit } from '@/platform/local/accounts/attempts'
import { type SignedIn, whoHasToken } from '@/platform/local/accounts/tokens'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { type Call, ServiceRefusal } from './endpoint'

export async function requireSignedIn({ headers }: Call): Promise<SignedIn> {
  const token = /^Bearer (\S+)$/.exec(headers.get('Authorization') ?? '')?.[1]
  const signedIn = token && (await whoHasToken(token))
  if (!signedIn) throw new ServiceRefusal(401, 'unauthenticated')
  return signedIn
}

/** Whether an id from a request may go into a path: one with a "/" would address another document. */
export function isUid(text: string): boolean {
  return /^[A-Za-z\d][\w-]{0,127}$/.test(text)
}

/** The caller in the business that he names. Where he names none, it is his own. */
export function requireMember(
  documents: PrivilegedReader,
  { account, authTime }: SignedIn,
  namedShop: string | null,
  refusalCode = 'forbidden',
): Member {
  const shop = namedShop || account.uid
  const member = isUid(shop) && memberOf(shop, { uid: account.uid, authTime }, (path) => documents.get(path))
  const hasNoBooks = account.staffOnly && shop === account.uid
  if (!member || hasNoBooks) throw new ServiceRefusal(403, refusalCode)
  return member
}

export async function requireWithin(limit: Limit, who: string): Promise<void> {
  if (await countAttempt(limit, who)) throw new ServiceRefusal(429, 'rate_limited')
}
