/** Routes that other installations don't have. The app does without them. */
export const ownRoutes = new Set<string>()
