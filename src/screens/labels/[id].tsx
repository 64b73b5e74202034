/*
 * Opens the labels of one style, mounted afresh when the id changes.
 */
import { useLocalSearchParams } from 'expo-router'

import { LabelsScreen } from '@/features/catalogue/labels/LabelsScreen'

export default function LabelsRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <LabelsScreen key={id} styleId={id} />
}
