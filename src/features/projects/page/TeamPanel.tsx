/** Who works on a project, and the diary that they keep of its days. */
import { router } from 'expo-router'
import { useState } from 'react'

import type { Project } from '@/core/projects/project'
import { projectTeam } from '@/core/projects/site/engineers'
import { NO_ROWS } from '@/core/records/lists'
import { isOwnerRow, memberRole, ROLE_LABEL, type ShopMembership } from '@/core/team/membership'
import { memberName } from '@/features/team/wording'
import { useShopState } from '@/store/state/shopState'
import { useCapabilities } from '@/store/team/capabilities'
import { saveProjectTeam } from '@/store/team/rosterWrites'
import { useRoster } from '@/store/team/useRoster'
import { useViewAs } from '@/store/writes/viewAs'
import { IconTile } from '@/ui/icons/IconTile'
import { Avatar } from '@/ui/panels/Avatar'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { MultiPickSheet } from '@/ui/pickers/MultiPickSheet'

/**
 * Shared by the panel and the picker, so that a member without a name reads the same in both.
 */
const nameOf = (member: ShopMembership) => memberName(member, 'بدون اسم')

const roleOf = (member: ShopMembership) => ROLE_LABEL[memberRole(member)]

/**
 * Derives the team from the shop's roster instead of keeping a copy, so the panel follows the
 * roster when a save changes it. The row for the site diary hangs on siteWork alone, and so shows
 * even to those who may not change the team.
 */
export function TeamPanel({ project }: { project: Project }) {
  const { manageMembers, siteWork } = useCapabilities()
  // A value here means that the page is being seen as somebody else, and the team can't be edited
  // meanwhile.
  const isViewing = useViewAs() !== null
  const shop = useShopState().activeShopUid
  const roster = useRoster(shop)
  const [isPicking, setPicking] = useState(false)
  // Runs before the roster has arrived too. The note that nobody is on the project therefore waits
  // for the roster as well, or it would flash while loading.
  const team = projectTeam(roster, project.id)
  // The roster must be there first: the picker starts from the team and hands back the whole list
  // of chosen uids, so opening it early could save a team with members missing.
  const mayPick = manageMembers && !isViewing && roster !== undefined

  // A team of zero gives Panel no count at all, rather than a 0. The picker leaves the owner's row
  // out of its options, and also needs an active shop, because the save is addressed to it.
  return (
    <>
      <Panel
        title="فريق المشروع"
        icon="users-group-rounded"
        count={team.length || undefined}
        action={mayPick ? { label: 'تعديل الفريق', onPress: () => setPicking(true) } : undefined}
      >
        {roster && team.length === 0 && (
          <PanelEmpty
            title="لا أحد على هذا المشروع بعد"
            body="أضف مهندس الموقع ليرى هذا المشروع وحده على هاتفه، ويسجّل مصروفاته من عهدته واليومية ويوميات الموقع."
          />
        )}
        {team.map((member) => (
          <PanelRow
            key={member.uid}
            leading={<Avatar name={nameOf(member)} />}
            title={nameOf(member)}
            subtitle={roleOf(member)}
          />
        ))}
        {siteWork && (
          <PanelRow
            leading={<IconTile name="notebook" />}
            title="يوميات الموقع"
            subtitle="ما أُنجز كل يوم، والعمال والمواد والصور"
            onPress={() =>
              router.push({ pathname: '/site-diary/[project]', params: { project: project.id } })
            }
          />
        )}
      </Panel>
      {isPicking && shop && (
        <MultiPickSheet
          title="فريق المشروع"
          hint="مهندس الموقع يرى المشاريع التي هو في فريقها فقط. ولغيره، الفريق اسم على المشروع."
          options={(roster ?? NO_ROWS)
            .filter((member) => !isOwnerRow(member))
            .map((member) => ({ value: member.uid, label: nameOf(member), detail: roleOf(member) }))}
          initial={team.map(({ uid }) => uid)}
          empty="لا أحد في الفريق بعد. أضف من يعمل معك من «الفريق» في حسابي."
          onSave={(uids) => saveProjectTeam(shop, project.id, uids)}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}
