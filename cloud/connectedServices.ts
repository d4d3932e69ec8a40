import type { OutsideServices } from "../backend/services/outsideServices";
import type { connectedServices as names } from "../src/core/settings/connectedServices";

/** This project's real connections, each under its name in `src/core/settings/connectedServices.ts`. They are put in here, and nowhere else. */
export const connectedServices: Partial<OutsideServices> = {} satisfies Pick<OutsideServices, (typeof names)[number]>;
