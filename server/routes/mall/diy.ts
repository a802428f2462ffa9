import type { DiyPage } from '../../../src/components/qam-diy/page'
import type { Routes } from '../../routing'
import { mallPages } from '../../data/mallPages'
import { whole } from '../../routing'

const noPage: DiyPage = { title: '', configs: {}, pagediy: { id: 0, items: [] } }

export const mallDiyRoutes: Routes = {
  /** Visitors see the mall, too. */
  'mall/diy'({ params }): DiyPage {
    const id = whole(params.id)
    return (id ? mallPages.find(({ pagediy }) => pagediy.id === id) : mallPages[0]) ?? noPage
  },
}
