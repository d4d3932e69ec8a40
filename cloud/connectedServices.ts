import type { OutsideServices } from "../backend/services/outsideServices";
import type { OutsideService } from "../src/core/rules/outsideServices";
import type { connectedServices as names } from "../src/core/settings/connectedServices";

type Named = (typeof names)[number];

/** Just the services that `src/core/settings/connectedServices.ts` names, where screens look. */
type Connected = Pick<OutsideServices, Named> & Partial<Record<Exclude<OutsideService, Named>, never>>;

/** This project's real connections. They are added here, and nowhere else. */
export const connectedServices: Partial<OutsideServices> = {} satisfies Connected;
