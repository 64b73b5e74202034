/*
 * Decides whether the user may edit one member's permissions, and shows either the editor or a
 * locked page that says why not. The member's row is read once per business and uid, with
 * undefined for still reading and null for not found. The checks run from the user's own right to
 * the member's role, and the editor is reached only when all of them are passed.
 */
import { useEffect, useState } from 'react'

import { isOwnerRow, type ShopMembership } from '@/core/team/membership'
import { useOpenShop } from '@/store/session/openShop'
import { useSession } from '@/store/session/session'
import { useCapabilities } from '@/store/team/capabilities'
import { readRoster } from '@/store/team/rosterReads'
import { useShops } from '@/store/views/shops'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { PermissionsEditor } from './PermissionsEditor'

/**
 * The words of a locked page; what its button does is the same for all and is set in Locked.
 */
type Lock = { readonly title: string; readonly body?: string; readonly action?: string }

const TITLE = 'الصلاحيات'

const NOT_HIS_TO_SET: Lock = {
  title: 'الصلاحيات لصاحب النشاط والشريك',
  body: 'صلاحيات أعضاء الفريق يحدّدها صاحب النشاط أو الشريك من «الحساب والفريق».',
}

const GONE: Lock = {
  title: 'هذا الشخص لم يعد في الفريق',
  body: 'ربما أُزيل من الفريق، أو تعذّرت قراءة الفريق. ارجع وافتح «الحساب والفريق» من جديد.',
}

const FIXED_FOR_ENGINEERS: Lock = {
  title: 'صلاحيات مهندس الموقع ثابتة',
  body: 'يرى المشاريع التي هو في فريقها فقط، ويسجّل مصروفاتها من عهدته واليومية ويوميات الموقع. اختر مشاريعه من «المشاريع» في صفه بالفريق.',
  action: 'رجوع',
}

/** What one member may do, for whoever may decide that. */
export function Permissions({ uid }: { uid: string | undefined }) {
  const userUid = useSession().user?.uid
  const shop = useOpenShop()
  const { roleKnown } = useShops()
  const { manageMembers } = useCapabilities()
  // Somebody who may not manage members passes undefined, so the roster is not read for him and
  // the member stays undefined.
  const member = useMemberOnce(manageMembers ? shop : undefined, uid)

  // Waits for roleKnown: before that, a missing capability may only mean that the role has not
  // arrived, and a partner would see the refusal flash by.
  if (roleKnown && !manageMembers) return <Locked {...NOT_HIS_TO_SET} />
  // Before his row is asked for: an owner has none in his first business.
  if (uid && uid === userUid) return <Locked title="صلاحياتك لا تُعدَّل من هنا" />
  // Must come before the checks that read the row. Undefined is still reading, and null, on the
  // next line, is a finished answer.
  if (member === undefined) return <StatePage title={TITLE} />
  if (member === null) return <Locked {...GONE} />
  if (isOwnerRow(member)) return <Locked title="صلاحيات صاحب النشاط لا تُعدَّل" />
  // An engineer has no switches to set, so he is stopped here and the editor gets only the other
  // staff roles.
  if (member.role === 'engineer') return <Locked {...FIXED_FOR_ENGINEERS} />
  return <PermissionsEditor member={member} />
}

function Locked(lock: Lock) {
  return <StatePage title={TITLE} empty={{ ...lock, icon: 'lock', onAction: () => goBack('/team') }} />
}

/** Read once, so that nothing moves under the user's thumb. Null when there is no such member. */
function useMemberOnce(shop: string | undefined, uid: string | undefined): ShopMembership | null | undefined {
  const [member, setMember] = useState<ShopMembership | null>()

  useEffect(() => {
    // Drops the row of the member shown before, so that it does not stand in for the new one while
    // that is read.
    setMember(undefined)
    if (!shop || !uid) return
    // Belongs to this run of the effect alone. The cleanup turns it off, so an answer that comes
    // late, after another member was opened or the page was left, is ignored.
    let isWanted = true
    // A failed read also ends in null, which is why the text of GONE names both causes. Left
    // undefined, the page would wait without end.
    readRoster(shop).then(
      (rows) => isWanted && setMember(rows.find((row) => row.uid === uid) ?? null),
      () => isWanted && setMember(null),
    )
    return () => {
      isWanted = false
    }
  }, [shop, uid])

  // Without a uid the effect reads nothing and the state would stay undefined, so null is given at
  // once.
  return uid ? member : null
}
