import { publishPremiumBuilder, validatePremiumBuilderForPublish } from "../../../store-design/editing/publication";
import type { PremiumChecklistItem } from "../../../store-design/pageChecklist";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../../store-design/storeConfig";
import { getDraftToSave, isDraftChanged } from "../editingSession";
import { keepSteps } from "../keptSteps";
import { nameMissing } from "../readiness";
import { type Designer, readBuilder } from "./designer";
import { keepPoint } from "./historyHandlers";

const UNSAVED = "Cambios sin guardar";

/**
 * Handlers that put the design back into the settings. Buyers see it once the settings are saved and the catalog is
 * published.
 */
export const createClosingHandlers = (designer: Designer) => {
  const { session, getProps } = designer;
  const handOver = (config: PremiumStoreConfig, label: string, source: string) => {
    const isTaken = getProps().onSave(config);
    // If the settings have no room for the design, it isn't saved, and the history must not say that it was.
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
    /** Called however the designer is left, including the browser's "back". */
    onLeave() {
      if (isDraftChanged(session.getState())) keepPoint(designer, UNSAVED);
      keepSteps(session.getState());
    },
  };
};
