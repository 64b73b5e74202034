/*
 * Reads the id from the address and hands it to the page of that fund statement.
 */
import { useLocalSearchParams } from 'expo-router'

import { FundStatementPage } from '@/features/projects/fund/statement/FundStatementPage'

export default function FundStatementRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <FundStatementPage id={id} />
}
