/*
 * Gives the router `HomeTab` as the page of this tab.
 */
import { HomeTab } from '@/shell/home/HomeTab'

export default HomeTab
