/*
 * Tests the handlers for custom code together with those for sections and the library, all working
 * on one real editing session. Only the surrounding program is replaced, by two callbacks that
 * note when they are called. The tests act through handlers as the panel would, then read the
 * feedback, the notice or the page's functions from the session.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import { designSampleStore } from "../../../store-design/testing/designStore";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { getSessionBuilder, isDraftChanged, openEditingSession } from "../editingSession";
import { listPageFunctions } from "../panels/customCodeDraft";
import { createCodeHandlers } from "./codeHandlers";
import { createLibraryHandlers } from "./libraryHandlers";
import { createSectionHandlers } from "./sectionHandlers";

/** Opens a designer whose settings accept designs while they have room. `asked` has the requests in their order. */
function openDesigner({ hasRoom = true } = {}) {
  // Every call opens a session of its own, so functions added in one test don't count towards the
  // limit in another.
  const session = createStore(() => openEditingSession({ store: { id: "luz" }, config: designSampleStore() }));
  const asked: string[] = [];
  // Only these two callbacks exist, and the cast below hides that from the type check. A handler
  // that calls another one fails here until it is added.
  const props: Partial<PremiumStoreBuilderProps> = {
    onSave: () => {
      asked.push("save");
      return hasRoom;
    },
    onOpenSupport: () => asked.push("support"),
  };
  const designer = { session, getProps: () => props as PremiumStoreBuilderProps };
  const handlers = {
    ...createCodeHandlers(designer),
    ...createSectionHandlers(designer),
    ...createLibraryHandlers(designer),
  };
  const listFunctions = () => listPageFunctions(getSessionBuilder(session.getState()));
  // Follows the order of the panel: open an empty form, fill it in, save it. Without a title, the
  // function gets the default name.
  const write = (code: string, title = "") => {
    handlers.onCreateCode();
    handlers.onCodePatch({ code, title });
    handlers.onSaveCode();
  };
  return { session, handlers, asked, listFunctions, write, readFeedback: () => session.getState().code.feedback };
}

test("a page takes three functions; each of them can still be changed", () => {
  const { session, handlers, listFunctions, write, readFeedback } = openDesigner();
  // Blank code is refused and adds nothing, so the three functions below still fit. At the limit,
  // the refusal already comes when a new form is opened.
  write("  ");
  expect(readFeedback()).toBe("Ingresa el codigo de la funcion antes de agregarla.");
  for (const name of ["Tallas", "  ", "Pintura"]) write("<p>1</p>", name);
  expect(listFunctions().map(({ label }) => label)).toEqual(["Tallas", "Funcion personalizada", "Pintura"]);
  handlers.onCreateCode();
  expect(readFeedback()).toBe("Esta pagina ya tiene el maximo de 3 funciones programadas.");

  const [first] = listFunctions();
  if (!first) throw new Error("The page has three functions.");
  handlers.onSaveReusable(first.id);
  const [saved] = getSessionBuilder(session.getState()).blocks.savedSections;
  // Duplicating a function and inserting a saved one would also add a fourth, so both must meet
  // the same limit. The notice is emptied before each attempt, or the message of the first could
  // make the second pass.
  for (const add of [() => handlers.onSectionDuplicate(first.id), () => handlers.onInsertReusable(saved?.id ?? "")]) {
    session.setState({ notice: "" });
    add();
    expect(session.getState().notice).toBe("Esta pagina ya tiene el maximo de 3 funciones programadas.");
  }
  // Editing replaces a function instead of adding one, so the full page doesn't block it. The
  // height typed as "100" is stored as the number 240, while title and code stay as they were.
  handlers.onEditCode(first);
  handlers.onCodePatch({ height: "100" });
  handlers.onSaveCode();
  expect(listFunctions()).toHaveLength(3);
  expect(listFunctions()[0]?.settings).toEqual({ title: "Tallas", code: "<p>1</p>", height: 240 });
});

test("code that doesn't fit is cut, and its owner learns it", () => {
  const { listFunctions, write, readFeedback } = openDesigner();
  // Exactly 24,000 characters still fit and get the usual message. The second function is 6,000
  // longer, so it is shortened and the feedback says so.
  write("a".repeat(24_000));
  expect(readFeedback()).toBe("Funcion agregada al borrador de esta pagina.");
  write("a".repeat(30_000));
  expect(listFunctions()[1]?.settings.code).toHaveLength(24_000);
  expect(readFeedback()).toContain("se cortó");
});

test("whoever asks for support takes the design along, or stays with it", () => {
  const { session, handlers, asked, write } = openDesigner();
  // Nothing has changed yet, so support opens without saving. After an edit the save must come
  // first, and the draft then counts as saved.
  handlers.onRequestSupport();
  expect(asked).toEqual(["support"]);
  write("<p>1</p>");
  handlers.onRequestSupport();
  expect(asked).toEqual(["support", "save", "support"]);
  expect(isDraftChanged(session.getState())).toBe(false);

  // When the settings refuse the design, support isn't opened, so the owner doesn't leave unsaved
  // work behind.
  const full = openDesigner({ hasRoom: false });
  full.write("<p>1</p>");
  full.handlers.onRequestSupport();
  expect(full.asked).toEqual(["save"]);
});
