import { countOf } from "../../core/rules/text";

/** Of what the store needs before it can be published. */
export const describeReadiness = (pendingCount: number): string =>
  pendingCount === 0 ? "Listo para publicar" : countOf(pendingCount, "pendiente", "pendientes");
