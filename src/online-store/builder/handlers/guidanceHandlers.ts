import { setPremiumBuilderActivePage } from "../../../store-design/editing/pages";
import type { PremiumGuidancePlace } from "../guidance/designedSite";
import type { PremiumMaturityAction } from "../guidance/maturity";
import { type Designer, look } from "./designer";
import { keepPoint } from "./historyHandlers";
import { showFields } from "./sessionHandlers";
import { addPreset } from "./templateHandlers";

/** Handlers that lead from what is missing to where it can be fixed. */
export const createGuidanceHandlers = (designer: Designer) => {
  /** Leaves the simple mode, which doesn't have all the tools. */
  const onOpenPlace = ({ panelId, pageId, targetId }: PremiumGuidancePlace) => {
    if (pageId) look(designer, (builder) => setPremiumBuilderActivePage(builder, pageId));
    designer.session.setState(({ selectedId }) => ({
      panel: panelId,
      // Without a section, the look of the whole store is what needs fixing.
      selectedId: targetId || (panelId === "design" ? "" : selectedId),
      experienceMode: "pro",
      preview: undefined,
      isReviewOpen: false,
      isAssistantOpen: false,
    }));
    // The pressed button may be gone, so the keyboard continues in the tool's column.
    document.querySelector<HTMLElement>("[data-premium-builder-right-inspector]")?.focus();
    showFields(targetId === "menu" ? "menu" : "content");
  };
  return {
    onOpenPlace,
    onToggleAssistant: () =>
      designer.session.setState(({ isAssistantOpen }) => ({ isAssistantOpen: !isAssistantOpen })),
    onAction(action: PremiumMaturityAction) {
      const { id, label, presetId } = action;
      if (!presetId) {
        onOpenPlace(action);
        if (id === "open-mobile-preview") look(designer, (builder) => ({ ...builder, deviceMode: "mobile" }));
        return;
      }
      keepPoint(designer, `Antes de accion de madurez: ${label}`, "antes-madurez");
      const section = addPreset(designer, presetId);
      if (!section) return;
      const notice = "Accion de madurez aplicada al borrador local.";
      designer.session.setState({ panel: "design", selectedId: section.id, preview: undefined, notice });
    },
  };
};
