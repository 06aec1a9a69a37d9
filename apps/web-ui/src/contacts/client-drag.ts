/** What the channel tree calls people who are dragged: the contacts take them as well. */
export const CLIENT_DRAG = 'application/x-brondal-client'
