/** How `navito` opens a page. Servers use the same numbers in their links and commands. */
export const onTop = 0
export const inPlace = 1
export const relaunch = 2
