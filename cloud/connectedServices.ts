import type { OutsideServices } from "../backend/services/outsideServices";

/** The services to which this project has a real connection. This is the one place where each of them is put in. */
export const connectedServices: Partial<OutsideServices> = {};
