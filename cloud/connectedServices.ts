import type { OutsideServices, PlayedWithin } from "../backend/services/outsideServices";
import type { connectedServices as names } from "../src/core/settings/connectedServices";

/** By their names in `src/core/settings/connectedServices.ts`, where screens look. None can be what the local backend plays. */
type Connected = { [Name in (typeof names)[number]]: Exclude<OutsideServices[Name], PlayedWithin> };

/** This project's real connections. They are put in here, and nowhere else. */
export const connectedServices: Partial<OutsideServices> = {} satisfies Connected;
