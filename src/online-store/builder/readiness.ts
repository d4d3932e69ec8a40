import { countOf } from "../../core/rules/text";
import type { PremiumChecklistItem } from "../../store-design/pageChecklist";

/** Says how many things the store still needs before it can be published. */
export const describeReadiness = (pendingCount: number): string =>
  pendingCount === 0 ? "Listo para publicar" : countOf(pendingCount, "pendiente", "pendientes");

/** Names the first thing that prevents the publication. */
export function nameMissing(items: readonly PremiumChecklistItem[]): string {
  const missing = items.find(({ complete }) => !complete);
  return missing ? `Falta completar: ${missing.label}` : "La publicacion necesita revision.";
}
