/*
 * Draws a member of the team and the ways to change him, and reports each choice to the parent
 * without carrying it out. The offers decide what is possible: they fill the long-press menu and
 * the unfolded panel, and with none the row does not open. Both places take their labels and icons
 * from one table and answer through the same onOffer, so an action means the same in either.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { ROLE_LABEL, type ShopMembership, type StaffRole } from '@/core/team/membership'
import type { MemberDetails } from '@/store/webService/memberDetails'
import { TextLink } from '@/ui/forms/TextLink'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { Avatar } from '@/ui/panels/Avatar'
import { RowPress } from '@/ui/rows/RecordRow'
import { callAction, deleteAction, whatsappAction } from '@/ui/rows/rowActions'
import type { RowAction } from '@/ui/rows/rowRecord'
import { Group } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { MemberContact } from './MemberContact'
import type { MemberOffer } from './memberOffers'
import { RolePicker } from './RolePicker'
import { grantFigures, memberName, roleLine } from './wording'

type MemberRowProps = {
  member: ShopMembership
  details: MemberDetails | undefined
  isMe: boolean
  /**
   * Decides whether the row unfolds at all and which entries it has. The order matters in the
   * panel, which follows it, but not in the menu, which has its own.
   */
  offers: readonly MemberOffer[]
  /** Those that the viewer may give. */
  roles: readonly StaffRole[]
  /**
   * Used only for the hint under the projects entry.
   */
  projectNames: readonly string[]
  onOffer: (offer: MemberOffer) => void
  onRole: (role: StaffRole) => void
  divided: boolean
}

/**
 * Removal is left out because it is drawn differently: as a delete action in the menu and as a
 * link in the panel.
 */
type Entry = Exclude<MemberOffer, 'remove'>

/**
 * Being a Record over Entry, this fails to compile when a new offer has no label and icon here.
 * The same holds for the hints in Changes.
 */
const ENTRIES: Record<Entry, { readonly label: string; readonly icon: FlatIconName }> = {
  projects: { label: 'المشاريع', icon: 'buildings-2' },
  permissions: { label: 'الصلاحيات', icon: 'shield-check' },
  viewAs: { label: 'عرض كـ', icon: 'eye' },
  password: { label: 'كلمة سر جديدة', icon: 'key' },
  phone: { label: 'رقم الهاتف', icon: 'smartphone-2' },
}

const REMOVE = 'أزِله من الفريق'

/** One member. A tap unfolds what can be changed about him; a long press offers the same as a menu. */
export function MemberRow(props: MemberRowProps) {
  const { member, details, isMe, offers, divided } = props
  const { c } = useTheme()
  const [isOpen, setOpen] = useState(false)
  const name = memberName(member, 'بدون اسم')
  const grants = grantFigures(member)
  // With no offers the row gets no onPress, and neither the word that opens it nor the panel is
  // drawn.
  const mayChange = offers.length > 0

  return (
    <View style={divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }}>
      <RowPress
        record={{ title: name, menu: isMe ? [] : menuOf(props) }}
        onPress={mayChange ? () => setOpen(!isOpen) : undefined}
        style={styles.head}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <Avatar name={name} />
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {name}
          </Text>
          <Muted size={12}>{roleLine(member)}</Muted>
          <MemberContact member={member} details={details} />
          {grants ? (
            <Text size={12} tone={c.accentFg}>
              {'صلاحيات مخصّصة: '}
              <Num bold size={12} tone={c.accentFg}>
                {grants}
              </Num>
            </Text>
          ) : null}
        </View>
        {isMe && <Muted>أنت</Muted>}
        {mayChange && (
          <Text bold size={13.5} tone={c.accentFg}>
            {isOpen ? 'إغلاق' : 'تغيير'}
          </Text>
        )}
      </RowPress>
      {mayChange && isOpen && <Changes {...props} />}
    </View>
  )
}

/**
 * Builds the menu in a fixed order, with calling and WhatsApp between the two groups of offers.
 * For offers of password, projects and remove it gives projects, the contact actions, password,
 * and removal last. The viewer's own row does not use it and has an empty menu.
 */
function menuOf({ member, details, offers, onOffer }: MemberRowProps): RowAction[] {
  // The same preference as in MemberContact, so the number called is the one shown in the row.
  const phone = details?.phone || member.phone
  // Goes through the keys as they are passed, not through the offers, and that is what fixes the
  // order.
  const offered = (...keys: Entry[]) =>
    keys
      .filter((key) => offers.includes(key))
      .map((key) => ({ key, ...ENTRIES[key], onPress: () => onOffer(key) }))
  return [
    ...offered('projects', 'permissions', 'viewAs'),
    ...callAction(phone),
    ...whatsappAction(phone),
    ...offered('password', 'phone'),
    ...(offers.includes('remove') ? [deleteAction(() => onOffer('remove'), REMOVE)] : []),
  ]
}

function Changes({ member, offers, roles, projectNames, onOffer, onRole }: MemberRowProps) {
  // What is left can be looked up in ENTRIES and in the hints, which have no key for removal.
  const entries = offers.filter((offer) => offer !== 'remove')
  // Joining an empty list of projects gives an empty string, so `||` puts the sentence about
  // having no project in its place. The permissions hint turns on grantFigures, as the line about
  // custom permissions in the row does, so the two agree.
  const hints: Record<Entry, string> = {
    projects: projectNames.join('، ') || 'لم يُضَف إلى أي مشروع بعد',
    permissions: grantFigures(member) ? 'مخصّصة لهذا الشخص' : `كما يعطيها دور ${ROLE_LABEL[member.role]}`,
    viewAs: 'ترى التطبيق كما يراه، ولا يُحفظ شيء',
    password: 'للدخول برقم الهاتف، تظهر لك مرة واحدة',
    phone: 'يضيف رقمه إلى حسابه أو يغيّره، وكلمة السر كما هي',
  }
  return (
    <View style={styles.changes}>
      <RolePicker roles={roles} value={member.role} onChange={onRole} />
      {entries.length > 0 && (
        <Group>
          {entries.map((key, index) => (
            <Row
              key={key}
              {...ENTRIES[key]}
              hint={hints[key]}
              divided={index > 0}
              onPress={() => onOffer(key)}
            />
          ))}
        </Group>
      )}
      <TextLink tone="debt" label={REMOVE} onPress={() => onOffer('remove')} />
    </View>
  )
}

/**
 * The negative outline offset draws the focus ring inside the row's edge.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, padding: 14, outlineOffset: -2 },
  words: { flex: 1 },
  changes: { gap: 10, paddingHorizontal: 14, paddingBottom: 10 },
})
