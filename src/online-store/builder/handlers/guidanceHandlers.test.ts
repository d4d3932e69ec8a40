// @vitest-environment jsdom
import { expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import { setPremiumBuilderActivePage } from "../../../store-design/editing/pages";
import { readPremiumBuilderExperienceMode } from "../builderPreferences";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { getSessionBuilder, lookAt, openEditingSession, undoStep } from "../editingSession";
import { buildPremiumMaturityStudio, type PremiumMaturityAction } from "../guidance/maturity";
import { chain, changePage, changeSettings, designShop } from "../guidance/testing/designedShop";
import { createGuidanceHandlers } from "./guidanceHandlers";
import { createSessionHandlers } from "./sessionHandlers";

/** Opens a designer in the simple mode, on the page "Nosotros". */
function openDesigner(...changes: Parameters<typeof chain>) {
  // The design that comes out of the changes is put into the draft as its builder, so the session
  // opens on what a test prepared.
  const { draft, store, catalog, builder } = designShop(chain(...changes));
  const opened = openEditingSession({ store, config: { ...draft, builder } });
  // Each test starts away from the first page. A handler that worked on the wrong page would
  // otherwise go unnoticed.
  const session = createStore(() => lookAt(opened, (design) => setPremiumBuilderActivePage(design, "about")));
  const props = { catalog, store, premiumStoreConfig: draft } as PremiumStoreBuilderProps;
  const handlers = createGuidanceHandlers({ session, getProps: () => props });
  // Reads the state anew at each call and puts the session's current design in as `builder`. A
  // result kept from before an action can therefore be compared with a later one.
  const readSession = () => ({ ...session.getState(), builder: getSessionBuilder(session.getState()) });
  // Works out the advice from the design as it is now, then presses the action with this id. If no
  // such action is offered, the handler gets undefined and throws when it takes the action apart,
  // so the test can't pass by accident.
  const act = (id: string) => {
    const { actions } = buildPremiumMaturityStudio({ builder: readSession().builder, draft, store, catalog });
    handlers.onAction(actions.find((action) => action.id === id) as PremiumMaturityAction);
  };
  return { session, handlers, readSession, act };
}

test("the first page's search texts are opened, whatever page is at hand", () => {
  // The gap is on "home" while "about" is open, so the action has to change the page as well as
  // the panel.
  const { readSession, act } = openDesigner(changePage("home", { seo: { description: "" } }));
  act("open-seo-home");
  expect(readSession()).toMatchObject({ panel: "seo", selectedId: "seo", experienceMode: "pro" });
  expect(readSession().builder.activePageId).toBe("home");
});

test("what a store lacks is added to the page at hand, and can be undone or gone back from", () => {
  const { session, readSession, act } = openDesigner(changeSettings("faq", {}, { visible: false }));
  const before = readSession();
  act("add-faq");
  const { selectedId, restorePoints, builder, notice } = readSession();
  expect(builder.sections[selectedId]?.type).toBe("faq");
  // The new section stands second to last, so the section that closes the page keeps its place.
  expect(builder.pages.find(({ id }) => id === "about")?.sectionIds.at(-2)).toBe(selectedId);
  expect(restorePoints[0]?.label).toBe("Antes de accion de madurez: Agregar FAQ de compra");
  expect(notice).toBe("Accion de madurez aplicada al borrador local.");
  // One step back is enough: the restore point and the notice are written to the session directly,
  // and only the added section went through `edit`.
  session.setState(undoStep);
  expect(readSession().builder.sections).toEqual(before.builder.sections);
});

test("the phone's view is no step that somebody would have to take back; for colours the look of the whole store opens", () => {
  const { session, handlers, readSession, act } = openDesigner();
  act("open-mobile-preview");
  expect(readSession().builder.deviceMode).toBe("mobile");
  // The action opens its place first and then switches the device. Neither may leave something to
  // undo.
  expect(session.getState().undoable).toEqual([]);
  // An empty page id leaves the open page alone. An empty target clears the selection only for the
  // "design" panel; with another panel the selected section would stay.
  handlers.onOpenPlace({ panelId: "design", pageId: "", targetId: "" });
  expect(readSession()).toMatchObject({ panel: "design", selectedId: "" });
});

test("advice brings all tools for this time alone: the next day the designer opens as its owner chose", () => {
  const { session, handlers } = openDesigner();
  // These handlers take nothing but the session from the designer, so empty props will do.
  const { onExperienceMode } = createSessionHandlers({ session, getProps: () => ({}) as PremiumStoreBuilderProps });
  onExperienceMode("simple");
  handlers.onOpenPlace({ panelId: "seo", pageId: "home", targetId: "seo" });
  expect(session.getState().experienceMode).toBe("pro");
  expect(readPremiumBuilderExperienceMode()).toBe("simple");
  // Choosing "pro" by hand does change the stored mode, which shows that "simple" above was kept
  // on purpose and is not merely what is read every time.
  onExperienceMode("pro");
  expect(readPremiumBuilderExperienceMode()).toBe("pro");
});
