/** The catalogue of films about the app. This service has none by itself: only what was put there. */
import { privilegedDb } from '@/platform/local/database/deviceServer'
import type { Endpoints } from './endpoint'

async function filmCatalogue() {
  const put = await privilegedDb.read((documents) => documents.get('service/films'))
  return put ?? { schema: 1, videos: [] }
}

export const FILM_ENDPOINTS: Endpoints = { 'GET /api/desktop/updates/videos/catalog.json': filmCatalogue }
