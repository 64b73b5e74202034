import { useLocalSearchParams } from 'expo-router'

import { RecordsList } from '@/features/personal/records/RecordsList'
import type { RecordsStart } from '@/features/personal/records/recordFilters'

/** Each question that a link asks gets a list of its own, with nothing left of the filters of another. */
export default function PersonalRecordsRoute() {
  const { kind, account, category, tag, month } = useLocalSearchParams<RecordsStart>()
  const start = { kind, account, category, tag, month }
  return <RecordsList key={JSON.stringify(start)} start={start} />
}
