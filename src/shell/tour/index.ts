/**
 * The tour for newcomers. Screens start it with the purpose that was chosen in the welcome guide: "0" for the user's own
 * medicine, "1" for a member's, "2" for a child's, "3" for a case. Its steps are still to come: until then nothing shows.
 */
export function startRemindGuideByKind(_kind: string): void {}
