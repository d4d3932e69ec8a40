/** How many photos each may keep. */
export const PHOTO_LIMITS = { product: 25, addon: 15, variant: 3, component: 1 };

/** What photos are taken of. */
export type PhotoSubject = keyof typeof PHOTO_LIMITS;
