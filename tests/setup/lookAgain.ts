/** The phone is taken up again. Doses that wait for the hand to rest are then where they belong. */
export const lookAgain = () => document.dispatchEvent(new Event('visibilitychange'))
