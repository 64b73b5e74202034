/*
 * Spreads the address onto the record screen, which declares the `RecordAddress` it accepts.
 */
import { useLocalSearchParams } from 'expo-router'

import { type RecordAddress, RecordScreen } from '@/features/personal/records/RecordScreen'

export default function PersonalRecordRoute() {
  return <RecordScreen {...useLocalSearchParams<RecordAddress>()} />
}
