/*
 * Edits what one member may do, as a draft that is compared with his stored row. RoleRows and
 * Switches both take the draft's flags and give back a whole new set, so they cannot drift apart.
 * The job, where there is a choice, is kept in the same draft. On each render changesOf works out
 * what differs, and SaveBar writes only those parts and then returns to the team.
 */
import { Fragment, useState } from 'react'
import { StyleSheet } from 'react-native'
import {
  type Capability,
  type CapabilitySet,
  capabilitiesOf,
  grantsFor,
  OWNER_ONLY,
  PERMISSION_GROUPS,
} from '@/core/team/capabilities'
import { ROLE_LABEL, type ShopMembership, type ShopRole } from '@/core/team/membership'
import { refusalCode } from '@/core/values/refusal'
import { memberName } from '@/features/team/wording'
import { saveMemberGrants, saveMemberJob } from '@/store/team/rosterWrites'
import { useModules } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Toggle } from '@/ui/settings/rows'
import { changesOf, draftOf, jobOptionsFor, type PermissionChanges } from './draft'

/**
 * Holds labels only for the capabilities that are listed as the owner's. One that is added to
 * OWNER_ONLY without a label here is shown by its bare key.
 */
export const OWNER_ONLY_LABELS: { readonly [Name in Capability]?: string } = {
  wipeLedger: 'استعادة نسخة احتياطية فوق الدفتر، أو حذفه',
  manageMembers: 'إدارة الفريق وصلاحياته',
}

/**
 * The flags are a full set, not a difference from the role, and onChange expects a full set back.
 */
type FlagsProps = { role: ShopRole; flags: CapabilitySet; onChange: (flags: CapabilitySet) => void }

/** Nothing is written until the button at its foot is pressed. */
export function PermissionsEditor({ member }: { member: ShopMembership }) {
  const { role } = member
  // Made once, when the editor mounts. A later change of the member prop does not touch the draft,
  // so an editor for another member has to be mounted anew.
  const [draft, setDraft] = useState(() => draftOf(member))
  // Depends on the modules that are switched on as well as on the member. With a single option
  // there is nothing to choose, so the section is left out below.
  const jobs = jobOptionsFor(member, useModules())
  // Spreads the draft so that a job already picked survives a change of the switches; the job
  // picker does the same for the flags.
  const setFlags = (flags: CapabilitySet) => setDraft({ ...draft, flags })

  return (
    <Screen>
      <PageHeader back title={`صلاحيات ${memberName(member)}`} subtitle={ROLE_LABEL[role]} />
      <FormScroll
        contentContainerStyle={styles.page}
        footer={<SaveBar member={member} changes={changesOf(member, draft)} />}
      >
        <RoleRows role={role} flags={draft.flags} onChange={setFlags} />
        {jobs.length > 1 && (
          <>
            <Section>الوظيفة</Section>
            <Picker
              title="الوظيفة"
              hint="تحدد عمل الشخص، ولا تغيّر صلاحياته. مندوب المبيعات يرى «يوم المندوب» على رئيسيته، بخطه وحمولة سيارته."
              options={jobs}
              value={draft.job}
              onChange={(job) => setDraft({ ...draft, job })}
            />
          </>
        )}
        <Switches role={role} flags={draft.flags} onChange={setFlags} />
        <Section>تبقى لصاحب النشاط</Section>
        <Group>
          {OWNER_ONLY.map((key, index) => (
            <Row
              key={key}
              label={OWNER_ONLY_LABELS[key] ?? key}
              hint="لصاحب النشاط والشريك فقط"
              divided={index > 0}
            />
          ))}
        </Group>
      </FormScroll>
    </Screen>
  )
}

/**
 * Shows the role, which is not changed here, and a row that puts the flags back to it.
 */
function RoleRows({ role, flags, onChange }: FlagsProps) {
  // Any key in the result of grantsFor counts as a departure from the role. With none, the row
  // below has no onPress, since resetting would change nothing.
  const isAdjusted = Object.keys(grantsFor(role, flags)).length > 0
  return (
    <>
      <Section>الدور</Section>
      <Group>
        <Row
          label="الدور"
          hint="يتغيّر من «الحساب والفريق»، ويبدأ الدور الجديد بصلاحياته هو."
          value={ROLE_LABEL[role]}
        />
        <Row
          divided
          label="حسب الدور"
          hint={
            isAdjusted
              ? `ترجع كل صلاحية إلى ما يعطيه دور ${ROLE_LABEL[role]}`
              : 'كل صلاحياته الآن كما يعطيها دوره.'
          }
          onPress={isAdjusted ? () => onChange(capabilitiesOf(role)) : undefined}
        />
      </Group>
    </>
  )
}

function Switches({ role, flags, onChange }: FlagsProps) {
  // What the role gives by itself. A switch that differs from it gets a tag, and loses the tag
  // again when it is set back by hand.
  const ofRole = capabilitiesOf(role)
  return PERMISSION_GROUPS.map(({ title, items }) => (
    <Fragment key={title}>
      <Section>{title}</Section>
      <Group>
        {items.map(({ key, label, hint }, index) => (
          <Toggle
            key={key}
            label={label}
            hint={hint}
            tag={flags[key] === ofRole[key] ? undefined : 'مخصّص'}
            divided={index > 0}
            value={flags[key]}
            onChange={(isOn) => onChange({ ...flags, [key]: isOn })}
          />
        ))}
      </Group>
    </Fragment>
  ))
}

/**
 * Receives the changes already worked out, so the button is enabled only while something differs.
 * A switch turned on and off again is no change.
 */
function SaveBar({
  member,
  changes: { job, grants },
}: {
  member: ShopMembership
  changes: PermissionChanges
}) {
  // A member who was removed in the meantime gets his own text, because trying again, as the
  // general one suggests, would not help.
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalCode(failure) === 'member_not_found'
      ? 'هذا الشخص لم يعد في الفريق، فلم تُحفظ صلاحياته.'
      : refusalText(
          failure,
          `تعذّر حفظ صلاحيات ${memberName(member)}. لم تتغيّر. تأكد من الاتصال ثم حاول مجددًا.`,
        ),
  )

  const save = async () => {
    // Undefined means that the job was not touched and is not written. An empty job was chosen on
    // purpose and is sent as null, so the two must not be tested alike.
    if (job !== undefined) await saveMemberJob(member.shopUid, member.uid, job || null)
    // The job is awaited first, so the two writes about the same member never run side by side.
    if (grants) await saveMemberGrants(member.shopUid, member.uid, grants)
    // Reached only when the writes have gone through. A refusal skips it, and the page stays open
    // with the draft as it was.
    goBack('/team')
  }

  return (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={job === undefined && !grants} onPress={() => submit(save)}>
        حفظ الصلاحيات
      </Button>
    </FormBar>
  )
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 16, paddingBottom: 24 },
})
