import type { OutsideService } from "../rules/outsideServices";
import { firebaseWebConfig, localBackend } from "./backendSettings";

/**
 * Those to which a Firebase project has a real connection; `cloud/connectedServices.ts` has to hold just these. Screens say of any other
 * one that it is missing before somebody fills in a form for it.
 */
export const connectedServices = [] as const satisfies readonly OutsideService[];

/** Everywhere else they are played. */
const isProject = !localBackend && Boolean(firebaseWebConfig.projectId);

export const isServiceConnected = (service: OutsideService): boolean =>
  !isProject || (connectedServices as readonly OutsideService[]).includes(service);
