import { Redirect } from 'expo-router'

/** Creating is the fan's business, never a page of its own. */
export default function CreateTab() {
  return <Redirect href="/invoices" />
}
