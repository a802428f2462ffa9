/*
 * Serves the public group directory, the crowd page and the category lists that both filter by.
 * The category route answers with one of two shapes: 'group' gets group categories, tags and
 * industries, and any other category_type gets circles and occupations.
 */
import type { GroupCategoryData } from '../../../src/core/groups/groups.dto'
import type { CrowdCategoryData } from '../../../src/page-commission/crowd/crowd.dto'
import { groupCategories, groupTags, industries, occupations } from '../../data/groupCategories'
import { networkCircles } from '../../data/networkCircles'
import { crowdPage } from '../../discovery/crowd'
import { groupDirectory } from '../../groups/directory'
import type { Routes } from '../../routing'
import { text } from '../../routing'

export const routes: Routes = {
  group: groupDirectory,
  'group/categorydata': ({ params }): GroupCategoryData | CrowdCategoryData => text(params.category_type) === 'group'
    ? { groupCategory: groupCategories, groupTags, industryTags: industries }
    : { groupCategory: networkCircles, occupationTags: occupations },
  'group/crowdusers': crowdPage,
}
