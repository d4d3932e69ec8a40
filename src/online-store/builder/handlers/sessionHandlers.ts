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

/** What somebody looks at, and the way back. */
export const createSessionHandlers = ({ session }: Designer) => ({
  onUndo: () => session.setState(undoStep),
  onRedo: () => session.setState(redoStep),
  ...createStepHandlers(session),
  onChooseTool: (panel: PremiumBuilderPanelId) => session.setState((current) => chooseTool(current, panel)),
  /** Advice and a press on the page bring all tools for this time alone: what was chosen here is there the next day. */
  onExperienceMode(experienceMode: PremiumExperienceMode) {
    writePremiumBuilderExperienceMode(experienceMode);
    session.setState({ experienceMode });
  },
  onToggleTray: () => session.setState(({ isTrayCollapsed }) => ({ isTrayCollapsed: !isTrayCollapsed })),

  /** In the list of sections, which stays open. */
  onSelect: (selectedId: string) => session.setState({ selectedId }),
  /** The fields of what was pressed come into sight. */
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

/** A slow typist would use up all steps with one title. An upload may end meanwhile: the outer step holds both. */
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

/** Two frames later they are drawn. */
function showFields(focus: "content" | "media"): void {
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      const mark = `[data-premium-builder-inspector-focus="${focus}"]`;
      // In the form of a free section stands that of the element which was pressed.
      const fields = document.querySelector(`${mark} ${mark}`) ?? document.querySelector(mark);
      // Of a long form the middle would come into sight, which is about something else.
      const block = fields && fields.clientHeight > innerHeight / 2 ? "start" : "center";
      if (fields) fields.scrollIntoView({ behavior: "smooth", block });
      else document.querySelector("[data-premium-builder-right-inspector]")?.scrollTo({ top: 0, behavior: "smooth" });
    }),
  );
}
