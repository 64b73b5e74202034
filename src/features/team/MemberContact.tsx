/*
 * Shows a member's email, phone and sign-in line, leaving out whichever is empty.
 */
import type { ShopMembership } from '@/core/team/membership'
import { localPhone } from '@/core/values/localPhone'
import type { MemberDetails } from '@/store/webService/memberDetails'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { signInLine } from './wording'

type MemberContactProps = { member: ShopMembership; details: MemberDetails | undefined }

/** How a member is reached and how he signs in. His account knows it better than his row. */
export function MemberContact({ member, details }: MemberContactProps) {
  const { c } = useTheme()
  // The `||` makes an empty string fall back to the member's row as well, not only missing
  // details. What is still empty is tested with a ternary below, because `&&` would pass the empty
  // string itself to be rendered, and React Native accepts text only inside a text component.
  const email = details?.email || member.email
  const phone = details?.phone || member.phone
  const signIn = signInLine(details)
  return (
    <>
      {email ? (
        <Muted size={12} numberOfLines={1}>
          {email}
        </Muted>
      ) : null}
      {phone ? (
        <Num size={13} tone={c.inkSoft}>
          {localPhone(phone)}
        </Num>
      ) : null}
      {signIn ? <Muted size={11}>{signIn}</Muted> : null}
    </>
  )
}
