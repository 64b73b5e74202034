/*
 * Offers to turn a project into one paid from a client's fund, and leads to the project's form
 * when pressed. Nothing is changed here; the user picks the mode in that form.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { type Project, projectStatus } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useProjectFigures } from '@/store/views/projects'
import { NoticeCard } from '@/ui/panels/NoticeCard'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

const TITLE = 'هل يسلّمك العميل المال عهدة؟'

/** Shown until the first bill: by then the project has another way of being paid. */
export function FundOffer({ project }: { project: Project }) {
  const mayManage = useMayManageContracts()
  const figures = useProjectFigures(project)
  // While the figures are missing, the comparison with 0 is false, so the card stays hidden
  // instead of flashing up on a project already billed.
  const isNew = figures?.invoiced === 0 && figures.advanceLeft === 0 && projectStatus(project) !== 'done'
  if (!mayManage || !isNew || project.area) return null

  // The route takes the customer as its id and the project as edit, hence the swapped names.
  const { id: edit, customerId: id } = project
  return (
    <NoticeCard
      icon="wallet-money"
      accessibilityLabel={TITLE}
      onPress={() => router.push({ pathname: '/project/new/[id]', params: { id, edit } })}
    >
      <View style={styles.words}>
        <Text bold size={14}>
          {TITLE}
        </Text>
        <Muted size={12.5}>
          اجعل طريقة التعاقد «عهدة من العميل»: تسجّل ما يسلّمه، وما تصرفه منه، والباقي، وتطبع له كشف العهدة.
        </Muted>
      </View>
    </NoticeCard>
  )
}

const styles = StyleSheet.create({ words: { flex: 1, gap: 2 } })
