import type { OutsideServices, PlayedWithin } from "../backend/services/outsideServices";
import type { connectedServices as names } from "../src/core/settings/connectedServices";

/**
 * The services by their names in `src/core/settings/connectedServices.ts`, where screens look. Those that the functions
 * simulate by themselves can't be connected.
 */
type Connected = { [Name in (typeof names)[number]]: Exclude<OutsideServices[Name], PlayedWithin> };

/** This project's real connections. They are added here, and nowhere else. */
export const connectedServices: Partial<OutsideServices> = {} satisfies Connected;
