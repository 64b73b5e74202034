import { type Href, router } from 'expo-router'

import type { ReportRoute } from '@/core/reports/reportTarget'

export function openRoute(route: ReportRoute): void {
  // A route's path and its parameters were looked up together. Their types alone don't say so.
  router.push(route as Href)
}
