/*
 * Runs three side panels of the builder against a real editing session and checks the document
 * that comes out. A press or a text goes through the real handlers into the session store, the
 * store renders the panels again, and the tests read the draft or the page. Each test opens its
 * own session, so no change carries over to the next. Changes that are made from outside React's
 * own events are wrapped in `act`, so that the panels are up to date before the next line looks at
 * them.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { findPremiumSection, listPremiumPageSections } from "../../../store-design/documentPages";
import { buildPublicPremiumBuilder } from "../../../store-design/publicBuilder";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { commitBuilder, type EditingSession, getSessionBuilder, openEditingSession } from "../editingSession";
import { applyPremiumTemplate } from "../templates/applyTemplate";
import { listPremiumTemplates } from "../templates/storeTemplates";
import { type BuilderHandlers, createBuilderHandlers } from "../useBuilderHandlers";
import { PremiumBuilderDeviceViewPanel } from "./PremiumBuilderDeviceViewPanel";
import { PremiumBuilderSectionsPanel } from "./PremiumBuilderSectionsPanel";
import { PremiumBuilderSimplePanel } from "./PremiumBuilderSimplePanel";

// Keeps the upload code from being loaded: nothing is uploaded here.
vi.mock("../images/imageAssets", () => ({}));

// Lets code that waits for a picture to be decoded go on at once, as no real picture is loaded
// here.
Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
const show = prepareTestPage();
const store = { id: "luz", name: "Luz del Sur" };

/** Shows the three panels side by side, with a working draft. */
function Panels({ session, handlers }: { session: StoreApi<EditingSession>; handlers: BuilderHandlers }) {
  // Subscribes to the whole session, so a change made through one panel shows up in the other two
  // as well.
  const state = useStore(session);
  const { draft, selectedId } = state;
  const builder = getSessionBuilder(state);
  // Looked up anew on each render, so the device panel gets the current state of the selected
  // section and not the one from when it was selected.
  const section = findPremiumSection(builder, selectedId);
  return (
    <>
      <PremiumBuilderSimplePanel {...handlers} builder={builder} draft={draft} store={store} mediaStoreId="luz" />
      <PremiumBuilderSectionsPanel
        builder={builder}
        selectedId={selectedId}
        onSelect={handlers.onSelect}
        onToggle={handlers.onSectionToggle}
        onReorder={handlers.onSectionMove}
        onDrop={handlers.onSectionDrop}
        onDuplicate={handlers.onSectionDuplicate}
        onRemove={handlers.onSectionRemove}
      />
      <PremiumBuilderDeviceViewPanel {...handlers} builder={builder} section={section} />
    </>
  );
}

/**
 * Opens a session with the given design, or the sample one, and shows the panels for it. `read`
 * fetches the current document on each call, so call it again after a change: an earlier result
 * still shows the state before.
 */
function openPanels(config: object = designSampleStore()) {
  const session = createStore(() => openEditingSession({ store, config }));
  // The catalog is an empty object under a cast, so a test that needs products has to supply them
  // here first.
  const props = { catalog: {} as StorefrontCatalog, store, premiumStoreConfig: designSampleStore(), previewUrl: "" };
  const getProps = () => ({ ...props, onSave: () => true, onClose: () => {}, onOpenQuorviMenu: () => {} });
  const handlers = createBuilderHandlers({ session, getProps });
  show(<Panels session={session} handlers={handlers} />);
  return { session, read: () => getSessionBuilder(session.getState()) };
}

/** Writes into a field. This also works for numbers, whose fields have no text selection. */
function type(selector: string, text: string): string {
  const field = find<HTMLInputElement>(selector);
  act(() => {
    field.focus();
    // React puts its own `value` property on the field to remember the last text. Setting the
    // value through the prototype goes round that memory, so React sees a difference when the
    // input event arrives. With a plain assignment it would take the text for known and wouldn't
    // call `onChange`.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
  // Leaves the field in a separate `act`, so the typed value has been rendered before the blur is
  // handled.
  act(() => field.blur());
  // Read after the blur, so it is what the field made of the text: "7" in a field that goes up to
  // 4 comes back as "4".
  return field.value;
}

const findRow = (id: string) => find(`[data-premium-builder-layer="${id}"]`);
/**
 * Leaves out the first button of the row, the one that selects the section, and returns the labels
 * of the others in their order on the page.
 */
const listButtons = (id: string) =>
  [...findRow(id).querySelectorAll("button")].map((button) => button.getAttribute("aria-label")).slice(1);

test("the list of sections offers for each what can be done with it, and goes from row to row by arrow keys", () => {
  const { read } = openPanels();
  const moves = ["Ocultar seccion", "Mover arriba", "Mover abajo"];
  // What a row offers depends on the section: the header can't be duplicated or removed, the
  // catalog can be duplicated but not removed, and the questions allow both.
  expect(listButtons("header")).toEqual(moves);
  expect(listButtons("catalog")).toEqual([...moves, "Duplicar seccion"]);
  expect(listButtons("faq")).toEqual([...moves, "Duplicar seccion", "Eliminar seccion"]);
  expect(find('[role="tree"] [aria-selected="true"]')).toBe(findRow("hero"));
  const canGoUp = (id: string) =>
    !findRow(id).querySelector<HTMLButtonElement>('[aria-label="Mover arriba"]')?.disabled;
  // The header has nothing above it, and the announcement may not pass the header. The cover can
  // go up, since it may change places with the announcement.
  expect(["header", "announcement", "hero"].map(canGoUp)).toEqual([false, false, true]);

  // Sends the key to whatever has the focus at that moment, so the button has to be focused first.
  const press = (key: string) =>
    act(() => document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  findButton("Editar Portada principal").focus();
  press("ArrowUp");
  expect(findRow("announcement").contains(document.activeElement)).toBe(true);
  // The second button of the row is the one that hides the section, as the first one selects it.
  click(findRow("header").querySelectorAll("button")[1] as HTMLElement);
  // A hidden section stays in its place in the list and in the document; just its mark changes.
  expect(listPremiumPageSections(read())[0]).toMatchObject({ id: "header", visible: false });
  expect(listButtons("header")[0]).toBe("Mostrar seccion");
});

test("an arrow that is pressed again moves the same section further, although another has come to that place", () => {
  const { read } = openPanels();
  const readOrder = () => listPremiumPageSections(read()).map(({ id }) => id);
  const before = readOrder();
  // Gives the click a height on the screen and a `detail` of 1, as a mouse does; a click made by
  // the keyboard has 0. The height is what tells a repeated press from a new one here.
  const press = (target: Element | null | undefined, clientY: number) =>
    act(() => void target?.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1, clientY })));
  // After the first press another row lies under the pointer. The next two clicks hit buttons of
  // other rows at nearly the same height, 301 and 300, and still have to count as further presses
  // of the same arrow.
  press(findRow("faq").querySelector('[aria-label="Mover arriba"]'), 300);
  press(findRow("catalog").querySelector("button"), 301);
  press(findRow("testimonials").querySelector('[aria-label="Ocultar seccion"]'), 300);
  const others = before.filter((id) => id !== "faq");
  // Three presses move the section three places up: from index 8 it would come to index 5. The
  // others keep their order.
  expect(readOrder()).toEqual(others.toSpliced(before.indexOf("faq") - 3, 0, "faq"));
  // The third click landed on the button that hides this section, which must not have taken
  // effect.
  expect(read().sections.testimonials?.visible).toBe(true);
  // Fifty pixels further down it is a press of its own again, so it selects the row that it hits.
  press(findRow("catalog").querySelector("button"), 350);
  expect(findRow("catalog").getAttribute("aria-selected")).toBe("true");
});

test("a section lands before the one that it is dropped on, and header and footer stay where they are", () => {
  const { read } = openPanels();
  const data = new Map<string, string>();
  const dataTransfer = { setData: (kind: string, text: string) => data.set(kind, text) };
  // Sends a plain event with the drag data attached, and returns whether the panel cancelled it.
  // For "dragover" that is the answer that counts: a browser allows a drop only where this event
  // was cancelled.
  const drag = (kind: string, id: string) => {
    const event = Object.assign(new Event(kind, { bubbles: true, cancelable: true }), { dataTransfer });
    act(() => findRow(id).dispatchEvent(event));
    return event.defaultPrevented;
  };
  const readOrder = () => listPremiumPageSections(read()).map(({ id }) => id);
  const before = readOrder();
  drag("dragstart", "faq");
  // The footer refuses the section, and so does the dragged row itself; the cover accepts it.
  expect([drag("dragover", "footer"), drag("dragover", "faq"), drag("dragover", "hero")]).toEqual([false, false, true]);
  drag("drop", "hero");
  // The old index of the cover is still right after the dragged section has been taken out,
  // because that section stood below it. With the cover at index 2, the section lands at 2 and the
  // cover moves to 3.
  expect(readOrder()).toEqual(before.filter((id) => id !== "faq").toSpliced(before.indexOf("hero"), 0, "faq"));
  expect(findRow("header").draggable).toBe(false);
});

test("another address takes the place of an uploaded logo, and the cover's is the brand's picture too", () => {
  const sample = designSampleStore();
  const logoAsset = { path: "subido.webp", url: "https://fotos.example/subido.webp", width: 200, height: 200 };
  const { session } = openPanels({ ...sample, brand: { ...sample.brand, logoUrl: logoAsset.url, logoAsset } });
  // Makes sure that the upload was in the draft to begin with; otherwise the null further down
  // would prove nothing.
  expect(session.getState().draft.brand.logoAsset).toMatchObject(logoAsset);
  expect(type('[aria-label="Dirección de Logo"]', "https://fotos.example/otro.png")).toBe(
    "https://fotos.example/otro.png",
  );
  // The uploaded file has to go together with its address, or the draft would describe two
  // different logos.
  expect(session.getState().draft.brand).toMatchObject({ logoUrl: "https://fotos.example/otro.png", logoAsset: null });
  // One field writes to two places: the picture of the brand and the settings of the cover
  // section.
  type('[aria-label="Dirección de Imagen hero"]', "https://fotos.example/portada.png");
  expect(session.getState().draft).toMatchObject({
    brand: { coverImageUrl: "https://fotos.example/portada.png", coverAsset: null },
    builder: { sections: { hero: { settings: { imageUrl: "https://fotos.example/portada.png" } } } },
  });
});

test("the simple mode writes on the cover that buyers see, and offers none where there is none", () => {
  const { session, read } = openPanels();
  // Writes a text and a picture address if the panel offers a cover, then looks for both among
  // what buyers get. It returns whether there was a cover and whether each of the two arrived.
  const write = (text: string) => {
    const hasCover = document.querySelector("[data-premium-builder-simple-content] textarea") !== null;
    if (hasCover) {
      type("[data-premium-builder-simple-content] label:nth-of-type(2) input", `Para ${text}`);
      type('[aria-label="Dirección de Imagen hero"]', `https://fotos.example/${text}.png`);
    }
    // Searches the public form of the document, so something written to a section that buyers
    // don't see isn't found.
    const shown = JSON.stringify(buildPublicPremiumBuilder(read()));
    return [hasCover, shown.includes(`Para ${text}`), shown.includes(`/${text}.png`)];
  };
  for (const { id, sectionTypes } of listPremiumTemplates()) {
    act(() =>
      session.setState((state) => commitBuilder(state, (builder) => applyPremiumTemplate(builder, id, state.draft))),
    );
    const hasCover = sectionTypes.includes("hero");
    // The id of the template is written as the text, which tells it from what an earlier round
    // wrote. It also stands in the comparison, so a failure names the template.
    expect([id, ...write(id)]).toEqual([id, hasCover, hasCover, hasCover]);
  }
  // Copies the cover before hiding the original, so that the copy is the one left for buyers. The
  // panel now has to write to the copy, although the original still exists in the document.
  click(findRow("hero").querySelector('[aria-label="Duplicar seccion"]') as HTMLElement);
  click(findRow("hero").querySelector('[aria-label="Ocultar seccion"]') as HTMLElement);
  expect(write("marzo")).toEqual([true, true, true]);
});

test("a section has columns of its own on one screen, until they are taken away", () => {
  const { session, read } = openPanels();
  act(() => session.setState({ selectedId: "header" }));
  // The header can't be hidden for one kind of screen, so the inspector doesn't offer it.
  expect(find("[data-premium-builder-responsive-inspector]").textContent).not.toContain("Ocultar en");
  act(() => session.setState({ selectedId: "catalog" }));
  const columns = "[data-premium-builder-responsive-inspector] input[type=number]";
  click(findButton("Movil"));
  expect(find("[data-premium-builder-responsive-inspector]").textContent).toContain("Ocultar en mobile");
  // The field brings a number above its range down to 4 when it is left, and the corrected number
  // is what the document gets.
  expect(type(columns, "7")).toBe("4");
  expect(read().sections.catalog?.responsive).toMatchObject({ desktop: {}, mobile: { columns: 4 } });
  expect(type(columns, "")).toBe("");
  // An emptied field removes the setting for this screen instead of storing a zero.
  expect(read().sections.catalog?.responsive.mobile).toEqual({});
});
