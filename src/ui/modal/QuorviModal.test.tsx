/*
 * Each test renders modals through `show` and drives them with dispatched events, then checks the
 * page's marks, the focus or the list `told`. The `Modal` wrapper writes every close request into
 * `told` and stays open, so a test can tell a request from an actual closing. `ProductPage` and
 * `ProductWithMenu` hold real open state instead, because the focus can only return once a window
 * has really gone.
 */
import { Trash2 } from "lucide-react";
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { BackLayerProvider, useBackLayerContext } from "../backLayer/BackLayerProvider";
import type { BackLayerController } from "../backLayer/backLayerController";
import { click, find, findButton, prepareTestPage } from "../controls/testing/testPage";
import { MenuEntries } from "../menu/MenuEntries";
import { OverlayMenu } from "../menu/OverlayMenu";
import { QuorviModal, type QuorviModalProps } from "./QuorviModal";

const show = prepareTestPage();
let told: string[];

// Rows of `test.each` compare the whole list, so an entry left by an earlier row would fail the
// next one.
beforeEach(() => {
  told = [];
});

/** A modal that tells when it is asked to close, and stays until the test shows the page without it. */
function Modal({ title, ...props }: Omit<QuorviModalProps, "isOpen"> & { title: string }) {
  // `props` is spread after the recording `onClose`, so a test that passes `onClose: undefined`
  // explicitly removes it, while one that omits the key keeps it. The tests of modals that can't
  // be closed depend on this order.
  return <QuorviModal isOpen title={title} onClose={() => told.push(`close ${title}`)} {...props} />;
}

test("the page is held until the last modal closes, and is then where it was", () => {
  vi.stubGlobal("scrollY", 480);
  const scrollTo = vi.spyOn(window, "scrollTo").mockReturnValue();
  document.body.style.overflow = "visible";
  const marks = () => [...document.documentElement.classList].join(" ");

  // The keys let React remove the first modal later and keep the second one mounted, so the page
  // stays held by the same instance throughout.
  show([<Modal key="photo" title="Foto" fullscreen />, <Modal key="name" title="Nombre" />]);
  expect(marks()).toBe("quorvi-modal-open quorvi-modal-fullscreen-open");
  // With the position now reading 0, the final 480 can only come from what was noted when the page
  // was first held.
  vi.stubGlobal("scrollY", 0);
  show([<Modal key="name" title="Nombre" />]);
  expect([marks(), document.body.style.overflow]).toEqual(["quorvi-modal-open", "hidden"]);
  expect(scrollTo).not.toHaveBeenCalled();
  show([]);
  expect([marks(), document.body.style.overflow]).toEqual(["", "visible"]);
  expect(scrollTo).toHaveBeenCalledExactlyOnceWith(0, 480);
});

/**
 * Keys go to the focused element and bubble from there. After a `blur()` that element is the body,
 * so the press no longer passes through the panel.
 */
function press(key: string, options: KeyboardEventInit = {}): void {
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...options });
  act(() => document.activeElement?.dispatchEvent(event));
}

test.each([
  { name: "the newest modal closes, and what was typed beneath stays", onClose: undefined, closes: ["close Precio"] },
  { name: "nothing happens while the newest one can't be closed", onClose: null, closes: [] },
])("on Escape $name", ({ onClose, closes }) => {
  show(<Modal title="Producto" />);
  // Null stands for a modal without `onClose`: the spread then overrides the recorder with
  // undefined. In the other row the spread adds nothing, and the recorder stays.
  const price = <Modal key="price" title="Precio" {...(onClose === null && { onClose: undefined })} />;
  show([<Modal key="product" title="Producto" />, price]);
  press("Escape");
  expect(told).toEqual(closes);
});

function ProductPage() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        Editar
      </button>
      <QuorviModal isOpen={isOpen} onClose={() => setIsOpen(false)} title="Producto">
        {/* biome-ignore lint/a11y/noAutofocus: screens do so for the one field of a question */}
        <input autoFocus />
        <button type="button">Guardar</button>
      </QuorviModal>
    </>
  );
}

test("the focus stays inside, and returns to where it was though a field took it at once", () => {
  // Elements have no place on the page here, and would count as hidden.
  vi.spyOn(HTMLElement.prototype, "offsetParent", "get").mockReturnValue(document.body);
  show(<ProductPage />);
  findButton("Editar").focus();
  click(findButton("Editar"));
  // React focuses an `autoFocus` element while it commits, before the effects of the component
  // around it run. A modal that first looked at the focus in an effect would remember this input,
  // and the last expectation of this test would fail.
  expect(document.activeElement).toBe(find("input"));

  findButton("Guardar").focus();
  // The panel's order is Cerrar, the input, Guardar: Tab wraps from the last to the first, and
  // Shift+Tab back again. Once nothing has the focus, Tab enters at the first.
  press("Tab");
  expect(document.activeElement).toBe(findButton("Cerrar"));
  press("Tab", { shiftKey: true });
  expect(document.activeElement).toBe(findButton("Guardar"));
  findButton("Guardar").blur();
  press("Tab");
  expect(document.activeElement).toBe(findButton("Cerrar"));

  press("Escape");
  expect(document.activeElement).toBe(findButton("Editar"));
});

function ProductWithMenu() {
  // One value names the open window, so going from "reason" to "question" closes one and opens the
  // other in the same render. Continuar leaves the page at that moment, and can't be what the
  // focus returns to.
  const [open, setOpen] = useState("");
  const close = () => setOpen("");
  return (
    <>
      <OverlayMenu layer={{ id: "actions", priority: 1 }} label="Acciones" button="…">
        {(leave) => (
          <MenuEntries entries={[{ label: "Eliminar", icon: Trash2, open: () => setOpen("reason") }]} onClose={leave} />
        )}
      </OverlayMenu>
      <QuorviModal key="reason" isOpen={open === "reason"} onClose={close} title="Motivo">
        <button type="button" onClick={() => setOpen("question")}>
          Continuar
        </button>
      </QuorviModal>
      <QuorviModal key="question" isOpen={open === "question"} onClose={close} title="¿Eliminar?" />
    </>
  );
}

test.each([
  { name: "at once", isBusy: false },
  { name: "after some work, during which the button had no focus", isBusy: true },
])("the focus returns to a menu's button from the window that took the first one's place $name", ({ isBusy }) => {
  show(<ProductWithMenu />);
  for (const name of ["Acciones", "Eliminar", "Continuar"]) {
    findButton(name).focus();
    // The body is then the active element when the second window opens, so the way back to the
    // menu's button can't be read from the focus at that time.
    if (isBusy && name === "Continuar") findButton(name).blur();
    click(findButton(name));
  }
  expect(find("h2").textContent).toBe("¿Eliminar?");
  press("Escape");
  expect(document.activeElement).toBe(findButton("Acciones"));
});

const BACKDROP = "[data-quorvi-modal-backdrop]";

test.each([
  { name: "a press on the backdrop", from: BACKDROP, to: BACKDROP, closes: true },
  { name: "a text selection dragged out of the panel", from: "h2", to: BACKDROP, closes: false },
  { name: "another finger's release", from: BACKDROP, to: BACKDROP, releasedBy: 2, closes: false },
  { name: "a press inside", from: "h2", to: "h2", closes: false },
  { name: "a click from the keyboard", to: BACKDROP, detail: 0, closes: true },
  { name: "a press where the backdrop is told to stay", from: BACKDROP, to: BACKDROP, stays: true, closes: false },
])("$name closes: $closes", ({ from, to, releasedBy = 1, detail = 1, stays = false, closes }) => {
  show(<Modal title="Producto" closeOnBackdrop={!stays} />);
  act(() => {
    // The click is dispatched by hand after the pointer events, on the element where the press
    // ended. In the row of the text selection, the press starts on the heading while release and
    // click land on the backdrop, and `told` must stay empty. Without `from` there are no pointer
    // events, and `detail` 0 marks the click as one from the keyboard.
    const options = { bubbles: true, pointerId: 1 };
    if (from) find(from).dispatchEvent(new PointerEvent("pointerdown", options));
    if (from) find(to).dispatchEvent(new PointerEvent("pointerup", { ...options, pointerId: releasedBy }));
    find(to).dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
  });
  expect(told).toEqual(closes ? ["close Producto"] : []);
});

test("what happens inside never reaches the card or the form that the modal was opened from", () => {
  // React passes events from a portal on to its parents in the component tree, although the
  // modal's elements stand directly in the body. Without a stop at the overlay, these handlers
  // would run.
  const tell = (event: { type: string; preventDefault(): void }) => {
    event.preventDefault();
    told.push(`outer ${event.type}`);
  };
  show(
    <form onClick={tell} onPointerDown={tell} onSubmit={tell} onKeyDown={() => {}}>
      <Modal title="Cliente">
        <form onSubmit={(event) => event.preventDefault()}>
          <button type="submit">Guardar</button>
        </form>
      </Modal>
    </form>,
  );
  act(() => findButton("Guardar").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true })));
  click(findButton("Guardar"));
  expect(told).toEqual([]);
});

test("a modal that can't be closed offers no way to, and one without a header still has a name", () => {
  // `Modal` supplies an `onClose` by default, so the bare component is used here.
  show(<QuorviModal isOpen title="Enviando el pedido" />);
  expect(document.querySelectorAll("button")).toHaveLength(0);
  show(<Modal title="Foto" hideHeader />);
  expect(find("[role=dialog]").getAttribute("aria-label")).toBe("Foto");
  expect(document.querySelectorAll("h2, button")).toHaveLength(0);
});

let layers: BackLayerController | undefined;

function SettingsPage({ isSaving }: { isSaving: boolean }) {
  // Kept outside the component so that the test can press "back" through the controller itself.
  layers = useBackLayerContext();
  return (
    <>
      <Modal title="Tienda" backLayerPriority={900} />
      <Modal title="Logo" {...(isSaving && { onClose: undefined })} />
    </>
  );
}

test("while a modal can't be closed, a press on back closes neither it nor what lies beneath", async () => {
  // Logo has the default priority of 1000 against Tienda's 900, so it is on top. While it saves it
  // still holds its layer and uses up the press, so Tienda stays open. The saving pass has to come
  // first: it leaves `told` empty for the second.
  for (const isSaving of [true, false]) {
    show(
      <BackLayerProvider>
        <SettingsPage isSaving={isSaving} />
      </BackLayerProvider>,
    );
    await act(async () => layers?.closeTopLayer());
    expect(told).toEqual(isSaving ? [] : ["close Logo"]);
  }
});

test.each([
  { what: "the application by day", root: <main className="quorvi-app-shell" />, isDark: false },
  { what: "the application by night", root: <main className="quorvi-app-shell quorvi-dark" />, isDark: true },
  { what: "an online store with a dark ground", root: <main data-quorvi-night />, isDark: true },
])("over $what a modal is dark: $isDark", ({ root, isDark }) => {
  show(root);
  // The modal is rendered into the body, outside `main`, so it inherits no dark class from there
  // and its backdrop must carry its own.
  show([root, <Modal key="payment" title="Pago" />]);
  expect(find("[data-quorvi-modal-backdrop]").classList.contains("quorvi-dark")).toBe(isDark);
});
