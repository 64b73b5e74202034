/** Which version of the phone's app is the newest. This service offers none by itself: only what was put there. */
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { type Endpoints, ServiceRefusal } from './endpoint'

async function appVersion() {
  const offered = await privilegedDb.read((documents) => documents.get('service/appVersion'))
  if (!offered) throw new ServiceRefusal(404, 'no_version')
  return offered
}

export const VERSION_ENDPOINTS: Endpoints = { 'GET /api/app/version': appVersion }
