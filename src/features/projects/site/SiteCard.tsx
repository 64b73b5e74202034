import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type SiteCardProps = {
  project: Pick<Project, 'name' | 'site'>
  /** Out of the reader's own custody. */
  spent: MoneyAmount
  tiles: readonly PageAction[]
}

/** A project as whoever works on its site sees it: where it is, and what he does there. Its contract is the office's. */
export function SiteCard({ project, spent, tiles }: SiteCardProps) {
  const written = useMoneyText()
  return (
    <Card style={styles.card}>
      <View>
        <Text role="heading" aria-level={2} bold size={16} numberOfLines={2}>
          {project.name}
        </Text>
        {project.site ? <Muted numberOfLines={1}>{project.site}</Muted> : null}
        {spent !== 0 && <Muted>{`صرفت عليه من عهدتك ${written(spent)}`}</Muted>}
      </View>
      <ProjectActions tiles={tiles} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
