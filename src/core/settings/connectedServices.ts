import type { OutsideService } from "../rules/outsideServices";
import { deployedProjectId } from "./deploymentSettings";

/**
 * Those to which a Firebase project has a real connection; `cloud/connectedServices.ts` has to hold just these. Screens say of any other
 * one that it is missing before somebody fills in a form for it.
 */
export const connectedServices = [] as const satisfies readonly OutsideService[];

/** Without a Firebase project the services are simulated, and count as connected. */
export const isServiceConnected = (service: OutsideService): boolean =>
  !deployedProjectId || (connectedServices as readonly OutsideService[]).includes(service);
