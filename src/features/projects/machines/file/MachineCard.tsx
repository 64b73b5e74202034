/*
 * Shows one machine's name, kind, place, state and note as a card at the head of its file. The
 * service line and the note appear only where there is something to tell, and a machine out of
 * service gets a chip of its own.
 */
import { StyleSheet, View } from 'react-native'

import { machineKind } from '@/core/projects/machines/equipment'
import { byId } from '@/core/records/lists'
import { ServiceText } from '@/features/projects/machines/ServiceText'
import { StatusChip } from '@/features/projects/machines/StatusChip'
import type { MachineView } from '@/store/views/machines'
import { useProjects } from '@/store/views/projects'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** Which machine it is, whose, and where it stands: where it was put, or else where it worked last. */
export function MachineCard({ view: { machine, service, last } }: { view: MachineView }) {
  const projects = byId(useProjects())
  const nameOf = (projectId = '') => projects.get(projectId)?.name
  // The first of the three that is known wins. If the machine's project is no longer in the list,
  // its name is undefined and the location is tried, then the project of its last work. With none
  // of them, only the kind is written.
  const place = nameOf(machine.projectId) ?? machine.location ?? nameOf(last?.projectId)
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold size={18}>
        {machine.name}
      </Text>
      <Muted>{[machineKind(machine), place].filter(Boolean).join(' · ')}</Muted>
      <View style={styles.chips}>
        <StatusChip machine={machine} always />
        {!machine.active && <Chip>خارج الخدمة</Chip>}
      </View>
      {service && <ServiceText state={service} size={12.5} />}
      {machine.note ? <Muted>{machine.note}</Muted> : null}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
