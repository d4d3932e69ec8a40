/*
 * Lets the owner open, copy, create, delete and change pages, along with the menu and the search
 * texts. Opening a page goes through `look`, whereas changes to the design go through `edit` and
 * can be undone. Selecting, copying and deleting end with `showPage`, which works on the session
 * as the step before left it and so has to come second.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import { updatePremiumBuilderNavigation } from "../../../store-design/editing/navigation";
import {
  createPremiumBuilderPage,
  duplicatePremiumBuilderPage,
  isPremiumPageRemovable,
  type PremiumPageChanges,
  removePremiumBuilderPage,
  setPremiumBuilderActivePage,
  updatePremiumBuilderPage,
} from "../../../store-design/editing/pages";
import type { Patch } from "../editingOperations";
import { previewPage, showPage } from "../editingSession";
import { type Designer, edit, look, readBuilder } from "./designer";
import { keepPoint } from "./historyHandlers";

/** Handlers for the store's pages, its menu and what search engines read. */
export const createPageHandlers = (designer: Designer) => {
  // For changes after which another page may be open: the design is changed first, then the
  // session is brought in line with it.
  const editPages = (change: (builder: PremiumBuilder) => PremiumBuilder) => {
    edit(designer, change);
    designer.session.setState(showPage);
  };
  return {
    onSelectPage(pageId: string) {
      look(designer, (builder) => setPremiumBuilderActivePage(builder, pageId));
      designer.session.setState(showPage);
    },
    onPageDuplicate: (pageId: string) => editPages((builder) => duplicatePremiumBuilderPage(builder, pageId)),
    /** A deleted page can still be restored later, from the restore point that is made here. */
    onPageRemove(pageId: string) {
      // The page is fetched before it is removed, because its title is needed for the restore
      // point and for the notice.
      const page = readBuilder(designer).pages.find(({ id }) => id === pageId);
      // Leaves before the restore point is made, so a page that can't be deleted causes neither a
      // point nor a false message.
      if (!page || !isPremiumPageRemovable(page)) return;
      keepPoint(designer, `Antes de eliminar pagina: ${page.title}`, "antes-eliminar-pagina");
      editPages((builder) => removePremiumBuilderPage(builder, pageId));
      // Set in an update of its own, as `editPages` takes nothing to show.
      designer.session.setState({ notice: `Se eliminó «${page.title}». Con Deshacer vuelve.` });
    },
    // The selection and a running template preview belong to what was open before, so both are
    // cleared in the same update that adds the page.
    onCreatePage: (options: { title?: string }) =>
      edit(designer, (builder) => createPremiumBuilderPage(builder, options), { selectedId: "", preview: undefined }),
    onPagePatch: (pageId: string, patch: PremiumPageChanges) =>
      edit(designer, (builder) => updatePremiumBuilderPage(builder, pageId, patch)),
    /** Changes the search texts of the active page. */
    onSeoPatch: (seo: Partial<PremiumBuilderPage["seo"]>) =>
      edit(designer, (builder) => updatePremiumBuilderPage(builder, undefined, { seo })),
    onNavigationPatch: (patch: Patch<PremiumBuilder["navigation"]>) =>
      edit(designer, (builder) => updatePremiumBuilderNavigation(builder, patch)),
    onOpenPreviewPage: (pageId: string) => designer.session.setState((session) => previewPage(session, pageId)),
  };
};
