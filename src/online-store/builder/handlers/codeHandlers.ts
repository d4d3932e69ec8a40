import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumCustomCodeDraft } from "../builderTables";
import { getDraftToSave, isDraftChanged } from "../editingSession";
import { describeFunctionLimit, editCode, saveCode, startCode } from "../panels/customCodeDraft";
import { type Designer, edit, readBuilder } from "./designer";

/**
 * Returns true when the page has no room for another function, and tells the owner. This concerns copies and functions
 * from the library, too.
 */
export function refusesFunction(designer: Designer, type: string | undefined): boolean {
  const notice = type === "programmableWidget" ? describeFunctionLimit(readBuilder(designer)) : "";
  if (notice) designer.session.setState({ notice });
  return notice !== "";
}

/** Handlers for the owner's own functions, and for asking support to program larger ones. */
export const createCodeHandlers = (designer: Designer) => {
  const { session, getProps } = designer;
  return {
    onCreateCode: () => session.setState(({ code }) => ({ code: startCode(code, readBuilder(designer)) })),
    onEditCode: (section: PremiumBuilderSection<"programmableWidget">) =>
      session.setState({ code: editCode(section), selectedId: section.id }),
    onCancelCode: () => session.setState(({ code }) => ({ code: { ...code, isOpen: false } })),
    onCodePatch: (patch: Partial<PremiumCustomCodeDraft>) =>
      session.setState(({ code }) => ({ code: { ...code, draft: { ...code.draft, ...patch } } })),
    onSaveCode() {
      const { composer, builder, sectionId } = saveCode(session.getState().code, readBuilder(designer));
      edit(designer, () => builder, { code: composer, ...(sectionId && { selectedId: sectionId }) });
    },
    onRequestSupport() {
      const { onSave, onOpenSupport } = getProps();
      if (!onOpenSupport) {
        const feedback =
          "Soporte no esta disponible desde esta sesion. Guarda el borrador e ingresa desde el menu principal.";
        return session.setState(({ code }) => ({ code: { ...code, feedback } }));
      }
      const current = session.getState();
      // If the settings can't take the design, it stays open and the owner reads why.
      if (isDraftChanged(current) && !onSave(getDraftToSave(current))) return;
      session.setState({ savedDraft: current.draft });
      onOpenSupport();
    },
  };
};
