import { countOf } from "../../core/rules/text";

/** Says how many things the store still needs before it can be published. */
export const describeReadiness = (pendingCount: number): string =>
  pendingCount === 0 ? "Listo para publicar" : countOf(pendingCount, "pendiente", "pendientes");
