import { type PremiumExperienceMode, writePremiumBuilderExperienceMode } from "../builderPreferences";
import type { PremiumBuilderPanelId } from "../builderTables";
import { patchPremiumSectionSettings } from "../editingOperations";
import {
  chooseTool,
  commitBuilder,
  followPreviewLink,
  joinSteps,
  openImageFraming,
  redoStep,
  selectOnCanvas,
  togglePreview,
  undoStep,
} from "../editingSession";
import type { Designer } from "./designer";

/** Handlers for what is shown in the designer, and for undoing. */
export const createSessionHandlers = ({ session }: Designer) => ({
  onUndo: () => session.setState(undoStep),
  onRedo: () => session.setState(redoStep),
  ...createStepHandlers(session),
  onChooseTool: (panel: PremiumBuilderPanelId) => session.setState((current) => chooseTool(current, panel)),
  /**
   * Only a choice made here is remembered for the next day. Advice and a press on the page show all tools just this
   * time.
   */
  onExperienceMode(experienceMode: PremiumExperienceMode) {
    writePremiumBuilderExperienceMode(experienceMode);
    session.setState({ experienceMode });
  },
  onToggleTray: () => session.setState(({ isTrayCollapsed }) => ({ isTrayCollapsed: !isTrayCollapsed })),

  /** Selects a section in the list, which stays open. */
  onSelect: (selectedId: string) => session.setState({ selectedId }),
  /** Selects a section on the canvas and scrolls to its fields. */
  onCanvasSelect(sectionId: string, focus: "content" | "media" = "content") {
    session.setState((current) => selectOnCanvas(current, sectionId));
    showFields(focus);
  },
  onTogglePreview: () => session.setState(togglePreview),
  onPreviewNavigate: (target: { ok: boolean; pageId: string; sectionId: string }) =>
    session.setState((current) => followPreviewLink(current, target)),

  onOpenImageEditor: (sectionId: string) => session.setState((current) => openImageFraming(current, sectionId)),
  onCancelFraming: () => session.setState({ framedSectionId: "" }),
  onApplyFraming: (patch: object) =>
    session.setState((current) => ({
      ...commitBuilder(current, (builder) => patchPremiumSectionSettings(builder, current.framedSectionId, patch)),
      framedSectionId: "",
      notice: "Encuadre de imagen aplicado al borrador.",
    })),
});

/**
 * Joins the changes between start and end into one step, since somebody who types slowly would use up all steps with
 * one title. Steps can be nested, as an upload may end meanwhile: then the outer one holds both.
 */
function createStepHandlers(session: Designer["session"]) {
  let depth = 0;
  let before = session.getState();
  return {
    onStepStart() {
      if (depth === 0) before = session.getState();
      depth++;
    },
    onStepEnd() {
      depth--;
      if (depth === 0) session.setState((current) => joinSteps(current, before));
    },
  };
}

/** Scrolls to the fields of what was selected. They are only drawn after two frames. */
export function showFields(focus: "content" | "media" | "menu"): void {
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      const mark = `[data-premium-builder-inspector-focus="${focus}"]`;
      // The form of a free section contains the form of the pressed element, which is preferred.
      const fields = document.querySelector(`${mark} ${mark}`) ?? document.querySelector(mark);
      // Centering a long form would show its middle, which is about something else.
      const block = fields && fields.clientHeight > innerHeight / 2 ? "start" : "center";
      if (fields) fields.scrollIntoView({ behavior: "smooth", block });
      else document.querySelector("[data-premium-builder-right-inspector]")?.scrollTo({ top: 0, behavior: "smooth" });
    }),
  );
}
