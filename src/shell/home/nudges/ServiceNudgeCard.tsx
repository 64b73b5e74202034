/*
 * Draws the machines that need service as one card, naming the first few and counting the rest.
 * With five alerts, three are named and the last line speaks of 2 others. The tone is taken from
 * all alerts, so one that is due counts even when it isn't among those named.
 */
import { router } from 'expo-router'
import { View } from 'react-native'

import { ServiceText } from '@/features/projects/machines/ServiceText'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { NudgeCard } from './NudgeCard'
import type { ServiceNudge } from './useServiceNudge'

const MOST_NAMED = 3

export function ServiceNudgeCard({ nudge: { alerts, later } }: { nudge: ServiceNudge }) {
  const [first, ...others] = alerts
  // A single machine opens on its own page; several lead to the equipment list.
  const open = () =>
    first && others.length === 0
      ? router.push({ pathname: '/machine/[id]', params: { id: first.equipmentId } })
      : router.push('/equipment')
  return (
    <NudgeCard
      icon="toolbox"
      tone={alerts.some(({ state }) => state === 'due') ? 'debt' : 'warn'}
      title="صيانة المعدات"
      action="افتح"
      onAction={open}
      onLater={later}
    >
      {alerts.slice(0, MOST_NAMED).map((alert) => (
        <View key={alert.equipmentId}>
          <Text size={13.5} numberOfLines={1}>
            {alert.name}
          </Text>
          <ServiceText state={alert} size={12} />
        </View>
      ))}
      {alerts.length > MOST_NAMED && <Muted size={12.5}>{`ومعها ${alerts.length - MOST_NAMED} غيرها`}</Muted>}
    </NudgeCard>
  )
}
