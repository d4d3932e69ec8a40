import { publishPremiumBuilder, validatePremiumBuilderForPublish } from "../../../store-design/editing/publication";
import type { PremiumChecklistItem } from "../../../store-design/pageChecklist";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../../store-design/storeConfig";
import { getDraftToSave, isDraftChanged } from "../editingSession";
import { keepSteps } from "../keptSteps";
import { type Designer, readBuilder } from "./designer";
import { keepPoint } from "./historyHandlers";

const UNSAVED = "Cambios sin guardar";

/** What takes the design back to the settings. Buyers see it once those are saved and the catalog is published. */
export const createClosingHandlers = (designer: Designer) => {
  const { session, getProps } = designer;
  const handOver = (config: PremiumStoreConfig, label: string, source: string) => {
    const isTaken = getProps().onSave(config);
    // What the settings have no room for isn't saved, and the history doesn't say so.
    if (!isTaken) return keepPoint(designer, UNSAVED, "manual", config);
    keepPoint(designer, label, source, config);
    session.setState(({ draft }) => ({ savedDraft: draft }));
  };
  const refuse = (items: readonly PremiumChecklistItem[]) =>
    session.setState({ isReviewOpen: false, notice: nameMissing(items) });
  return {
    onSave: () => handOver(getDraftToSave(session.getState()), "Guardado manual", "guardado"),
    onPublish() {
      const { ok, items } = validatePremiumBuilderForPublish(readBuilder(designer));
      if (ok) session.setState({ isReviewOpen: true, notice: "" });
      else refuse(items);
    },
    onCancelPublish: () => session.setState({ isReviewOpen: false }),
    onConfirmPublish() {
      const { draft, store } = session.getState();
      const { ok, builder, validation } = publishPremiumBuilder(readBuilder(designer));
      if (!ok) return refuse(validation.items);
      session.setState({ isReviewOpen: false, notice: "" });
      const opened = { ...draft, enabled: true, published: true, noindex: false, builder };
      handOver(normalizePremiumStoreConfig(opened, store), "Publicado", "publicado");
    },
    onClose: () => getProps().onClose(),
    onOpenMenu: () => getProps().onOpenQuorviMenu(),
    /** However the designer is left, also by "back". */
    onLeave() {
      if (isDraftChanged(session.getState())) keepPoint(designer, UNSAVED);
      keepSteps(session.getState());
    },
  };
};

function nameMissing(items: readonly PremiumChecklistItem[]): string {
  const missing = items.find(({ complete }) => !complete);
  return missing ? `Falta completar: ${missing.label}` : "La publicacion necesita revision.";
}
