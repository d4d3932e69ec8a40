// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import { toFields } from "../../../core/rules/cloudValues";
import { designSampleStore } from "../../../store-design/testing/designStore";
import {
  click,
  find,
  findButton,
  insert,
  prepareTestPage,
  type TextField,
} from "../../../ui/controls/testing/testPage";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { patchPremiumSectionSettings } from "../editingOperations";
import { getSessionBuilder, openEditingSession } from "../editingSession";
import { edit } from "../handlers/designer";
import { createSessionHandlers } from "../handlers/sessionHandlers";
import { PremiumTextInput } from "./fields";
import { EditSteps } from "./oneStep";
import { PremiumImageFramingControl } from "./PremiumImageFramingControl";

const show = prepareTestPage();
/**
 * Collects the texts that reach onChange, in order, so that a test can tell when the field passed
 * something on and not only what it shows.
 */
let told: string[];

beforeEach(() => {
  // The pause in useKeptTyping is a timeout. With fake timers it only ends when a test calls
  // runAllTimers, so each test decides whether somebody paused while typing.
  vi.useFakeTimers();
  told = [];
});

/** Shows a field for a name that the document stores without blanks around it, and never empty. */
function showName(value: string): TextField {
  // Plays the part of the document: it notes the raw text, then renders the field again with the
  // stored form. "Luz " comes back as "Luz", and a blank text as "Tienda". The new value thus
  // arrives while the field may still be in use.
  const keep = (text: string) => {
    told.push(text);
    showName(text.trim() || "Tienda");
  };
  show(<PremiumTextInput aria-label="Nombre" value={value} onChange={({ target }) => keep(target.value)} />);
  return find<TextField>("input");
}

function type(field: TextField, text: string): void {
  // Inserts letter by letter, so each one is a change of its own and starts the pause again.
  for (const letter of text) insert(field, letter);
}

test("a name of several words is typed as it comes, however slowly, and counts as the document keeps it", () => {
  const name = showName("");
  act(() => name.focus());
  type(name, "Luz ");
  // The pause ends here, so "Luz " is told and the document answers "Luz". The field must still
  // show the blank, or the next word would be joined to the first.
  act(() => vi.runAllTimers());
  expect(name.value).toBe("Luz ");
  type(name, "del Sur ");
  // Leaves the field before the second pause has ended. The rest is told at once, and only then
  // does the stored form without the last blank appear.
  act(() => name.blur());
  expect(told).toEqual(["Luz ", "Luz del Sur "]);
  expect(name.value).toBe("Luz del Sur");
});

test("an emptied field only counts once it is left", () => {
  const name = showName("Luz");
  act(() => name.focus());
  act(() => name.setSelectionRange(0, 3));
  insert(name, "", "deleteContentBackward");
  // A blank text starts no timer, so nothing is told here although all timers run.
  act(() => vi.runAllTimers());
  expect({ told, shown: name.value }).toEqual({ told: [], shown: "" });
  act(() => name.blur());
  expect({ told, shown: name.value }).toEqual({ told: [""], shown: "Tienda" });
});

test("what was typed last isn't lost with the field", () => {
  show(<PremiumTextInput onChange={({ target }) => told.push(target.value)} />);
  type(find<TextField>("input"), "Luz");
  // Neither a pause nor a blur has happened, so the text can only arrive through the cleanup of
  // the effect in useKeptTyping.
  show(null);
  expect(told).toEqual(["Luz"]);
});

test("a title is one step to undo, however slowly its letters come", () => {
  const session = createStore(() => openEditingSession({ store: { id: "luz" }, config: designSampleStore() }));
  const designer = { session, getProps: () => ({}) as PremiumStoreBuilderProps };
  const handlers = createSessionHandlers(designer);
  // Reads the session's state anew at each call, so it can be used before and after an edit, an
  // undo or a redo.
  const readTitle = () => toFields(getSessionBuilder(session.getState()).sections.hero?.settings).title;
  const firstTitle = readTitle();
  const keep = (title: string) => edit(designer, (builder) => patchPremiumSectionSettings(builder, "hero", { title }));
  show(
    <EditSteps value={handlers}>
      <PremiumTextInput onChange={({ target }) => keep(target.value)} />
    </EditSteps>,
  );
  const field = find<TextField>("input");
  act(() => field.focus());
  // The pause ends after each of the 31 letters, so the document changes 31 times. The step opens
  // with the first letter and closes on blur, which is why a single undo has to bring back the
  // first title.
  for (const letter of "Ropa para toda la familia Rojas") {
    insert(field, letter);
    act(() => vi.runAllTimers());
  }
  act(() => field.blur());
  expect(readTitle()).toBe("Ropa para toda la familia Rojas");
  handlers.onUndo();
  expect(readTitle()).toBe(firstTitle);
  handlers.onRedo();
  expect(readTitle()).toBe("Ropa para toda la familia Rojas");

  // Steps can be nested: an upload may end while somebody types.
  handlers.onStepStart();
  keep("Ropa");
  handlers.onStepStart();
  keep("Ropa de cama");
  // Ends the inner step only. If it closed the outer one too, the next title would be a step of
  // its own and the undo below would stop at "Ropa de cama".
  handlers.onStepEnd();
  keep("Ropa de cama y mesa");
  handlers.onStepEnd();
  handlers.onUndo();
  expect(readTitle()).toBe("Ropa para toda la familia Rojas");
});

test("a picture without framing covers its place around its middle, and each press changes one thing", () => {
  const change = vi.fn();
  show(<PremiumImageFramingControl settings={{}} onChange={change} />);
  expect(findButton("Cubrir").getAttribute("aria-checked")).toBe("true");
  expect(findButton("Centro").getAttribute("aria-pressed")).toBe("true");
  // The handler gets just the setting that was pressed, not the defaults that the control shows
  // for the empty settings.
  click(findButton("Arriba"));
  expect(change).toHaveBeenCalledWith({ imageFocalPoint: "top" });
});
