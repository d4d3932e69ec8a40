// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import {
  normalizePremiumLayoutTree,
  type PremiumContainerNode,
  type PremiumLayoutTree,
  premiumLayoutLimits,
} from "../../../store-design/layoutTree";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { PremiumLayoutChange } from "./layoutChange";
import { getLayoutChildren, locatePremiumLayoutNode } from "./layoutNodes";
import { PremiumLayoutEditor } from "./PremiumLayoutEditor";

const show = prepareTestPage();
/**
 * `tree` is the last value given to the editor, normalized, and `changes` collects every reported
 * change. `edit` refreshes the first, and the second is emptied before each test.
 */
let tree: PremiumLayoutTree;
let changes: PremiumLayoutChange[];

/**
 * These three build raw nodes with only the fields a test needs; normalizing fills in the rest.
 * The id is also the label, so announcements can be checked by id.
 */
const text = (id: string, words = "") => ({ id, label: id, nodeType: "element", kind: "text", props: { text: words } });
const box = (id: string, ...children: object[]) => ({ id, label: id, nodeType: "container", children });
const section = (id: string, ...children: object[]) => ({ id, label: id, nodeType: "section", children });

/** Opens the editor and passes each new tree back to it, as the designer does. */
function edit(value: unknown, disabled = false): void {
  tree = normalizePremiumLayoutTree(value);
  // Calls `edit` again with the new tree, which closes the loop: without it the editor would go on
  // showing the old value after a change.
  const keep = (next: PremiumLayoutTree, change: PremiumLayoutChange) => {
    changes.push(change);
    edit(next, disabled);
  };
  show(<PremiumLayoutEditor value={value} onChange={keep} disabled={disabled} />);
}

const findRow = (id: string) => find(`[data-premium-layout-tree-node="${id}"]`);
/**
 * The key goes to whatever has the focus, as it would from a real keyboard, so a lost focus makes
 * the next step of a test fail. It has to bubble, because the handler sits on the tree and not on
 * the row.
 */
const press = (key: string, altKey = false) =>
  act(() => void document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, altKey, bubbles: true })));
const readFocus = () => document.activeElement?.getAttribute("data-premium-layout-tree-node");
const readAnnouncement = () => find("[data-premium-layout-tree-announcement]").textContent;
const readChildren = (id: string) => {
  const node = locatePremiumLayoutNode(tree, id)?.node;
  return node && getLayoutChildren(node).map((child) => child.id);
};

beforeEach(() => {
  changes = [];
});

test("the first element brings what holds it, in one change", () => {
  edit([]);
  click(find('[data-premium-layout-add="text"]'));
  // A single change creates all three nodes, listed from the outermost inwards. The focus goes to
  // the element that was asked for, not to the boxes around it.
  expect(changes).toEqual([
    {
      type: "insert",
      source: "toolbar",
      nodeType: "element",
      kind: "text",
      parentId: "flex",
      createdIds: ["section", "flex", "text"],
      focusId: "text",
    },
  ]);
  expect(find("[data-premium-layout-node-inspector]").dataset.premiumLayoutNodeInspector).toBe("text");
  expect(findRow("text").getAttribute("aria-selected")).toBe("true");
});

test("by keyboard alone the owner walks through the tree, moves what is in it and takes it away", () => {
  edit([section("top", box("row", text("a"), text("b"), text("c")), box("end"))]);
  // Nothing has been focused yet, so the one tab stop is the first section.
  expect([...document.querySelectorAll('[role="treeitem"][tabindex="0"]')]).toEqual([findRow("top")]);
  act(() => findRow("top").focus());
  // The path is top, row, a, b: Down enters the row, Right goes to its first child, and Down goes
  // to the next sibling.
  for (const key of ["ArrowDown", "ArrowRight", "ArrowDown"]) press(key);
  expect(readFocus()).toBe("b");
  press("ArrowDown", true);
  expect(readChildren("row")).toEqual(["a", "c", "b"]);
  expect(readAnnouncement()).toBe("b movido a la posicion 3.");
  // The element is already last, so this second press changes nothing, and the list below still
  // holds a single move.
  press("ArrowDown", true);
  expect(changes).toEqual([{ type: "move", source: "keyboard", nodeId: "b", key: "ArrowDown", focusId: "b" }]);

  // Left returns to the row that holds the element, and Alt with Down then moves that row behind
  // its sibling.
  press("ArrowLeft");
  press("ArrowDown", true);
  expect(readChildren("top")).toEqual(["end", "row"]);
  // Alt with Right moves the row into the box before it. Its row on screen is created anew there,
  // so this also checks that the focus is set again.
  press("ArrowRight", true);
  expect([readChildren("end"), readFocus()]).toEqual([["row"], "row"]);
  press("Delete");
  expect([readChildren("end"), readFocus()]).toEqual([[], "end"]);
  // Removing the only section empties the tree. The focus then has no row to go to and lands on
  // the button that creates the first one.
  press("Home");
  press("Backspace");
  expect(document.activeElement).toBe(findButton("Crear la primera sección"));
  expect(document.querySelector("[data-premium-layout-node-inspector]")).toBeNull();
});

/** Simulates the browser's dragging, with the pointer at a given share of the row's height. */
function drag(type: string, id: string, place = 0.5) {
  const row = findRow(id);
  // jsdom computes no layout, so the row gets a made-up height of 100. A `place` of 0.5 then puts
  // the pointer at 50, in the middle.
  row.getBoundingClientRect = () => ({ top: 0, height: 100 }) as DOMRect;
  const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientY: place * 100 });
  // `getData` returns nothing, as in browsers that hide the data until the drop, so the tree has
  // to rely on what it remembered at the start of the drag.
  const dataTransfer = { setData: () => {}, getData: () => "", dropEffect: "", effectAllowed: "" };
  Object.assign(event, { dataTransfer });
  act(() => void row.dispatchEvent(event));
  // Read after `act`, so the edge is the one on the redrawn row. The effect stays empty if no
  // handler has set it.
  return { effect: dataTransfer.dropEffect, edge: row.dataset.premiumLayoutDropEdge };
}

test("a drag shows where the element will land, and where it can't", () => {
  edit([section("top", box("row", text("a"), text("b")), box("end"))]);
  drag("dragstart", "a");
  // The section doesn't take a text directly. The edge is marked all the same, so that the refusal
  // can be seen.
  expect(drag("dragover", "top")).toEqual({ effect: "none", edge: "inside" });
  expect(drag("dragover", "end")).toEqual({ effect: "move", edge: "inside" });
  // The mark has moved on to the other box, so the section must have lost its own.
  expect(findRow("top").dataset.premiumLayoutDropEdge).toBeUndefined();
  drag("drop", "end");
  expect(readChildren("end")).toEqual(["a"]);
  // The box was empty, so the index is 0, while the announcement below counts places from 1.
  expect(changes).toMatchObject([
    { type: "move", source: "drag", nodeId: "a", targetId: "end", edge: "inside", index: 0 },
  ]);
  expect(readAnnouncement()).toBe("a movido a la posicion 1.");
});

/** Writes a value and then leaves the field. */
const write = (label: string, value: string) => {
  const field = [...document.querySelectorAll("label")].find(({ textContent }) => textContent === label)?.control;
  act(() => field?.focus());
  // Text can't be inserted at the cursor of a field for numbers.
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  // The setter from the prototype goes around the one React puts on the element. With a plain
  // assignment React would see no difference and would not call `onChange`.
  act(() => {
    setValue?.call(field, value);
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  // Leaving the field matters for links, whose warning appears only then.
  act(() => field?.blur());
};

test("an edit for the phone leaves the computer's layout, and the computer's reaches the phone in the rest", () => {
  edit([section("top", { ...box("row"), mode: "grid", settings: { columns: 4, gap: 30 } })]);
  click(findRow("row"));
  click(findButton("mobile"));
  write("Columnas", "1");
  const readRow = () => locatePremiumLayoutNode(tree, "row")?.node as PremiumContainerNode;
  expect(readRow()).toMatchObject({
    settings: { columns: 4, gap: 30 },
    responsive: { mobile: { settings: { columns: 1 } } },
  });
  // The first button in this part chooses between Flex and Grid, which is possible only on
  // desktop.
  expect(find("[data-premium-layout-container-inspector] button").matches(":disabled")).toBe(true);
  click(findButton("desktop"));
  write("Separacion", "12");
  click(findButton("mobile"));
  // The phone keeps its own 1 column and follows the new desktop gap of 12. The 240 was set
  // nowhere in this test, so it is a default.
  expect(
    [...document.querySelectorAll<HTMLInputElement>("input[type=number]")].slice(0, 3).map(({ value }) => value),
  ).toEqual(["1", "240", "12"]);
  // Emptying the phone's own settings is enough to make it follow the desktop again; no desktop
  // values are copied.
  click(findButton("Volver a lo de desktop"));
  expect(readRow().responsive.mobile.settings).toEqual({});
});

test("an address is completed as people leave it out; what leads nowhere doesn't take the place of what did", () => {
  edit([section("top", box("row", { ...text("go"), kind: "button" }))]);
  click(findRow("go"));
  const readLink = () => locatePremiumLayoutNode(tree, "go")?.node;
  write("Destino", "wa.me/573001234567");
  expect(readLink()).toMatchObject({ props: { href: "https://wa.me/573001234567" } });
  // Text with a space can't be completed to a destination, so the former address stays and the
  // warning quotes what was typed.
  write("Destino", "mi tienda");
  expect(readLink()).toMatchObject({ props: { href: "https://wa.me/573001234567" } });
  expect(find("[data-premium-layout-node-inspector]").textContent).toContain("«mi tienda» no es un destino");
  // Emptying is not a refusal: the link is stored as "#", and the warning goes away on leaving the
  // field.
  write("Destino", "");
  expect(readLink()).toMatchObject({ props: { href: "#" } });
  expect(find("[data-premium-layout-node-inspector]").textContent).not.toContain("no es un destino");
});

test("a text that would push another element out is refused, and the owner reads why", () => {
  // The 25 texts of the greatest length nearly fill the layout, so one more of that length goes
  // beyond its total size, although the text itself is within its own limit.
  const long = "a".repeat(premiumLayoutLimits.maxTextLength);
  const many = Array.from({ length: 25 }, (_, place) => text(`long${place}`, long));
  edit([section("top", box("row", ...many, text("short"), text("last")))]);
  click(findRow("short"));
  const field = find<HTMLTextAreaElement>("textarea");
  act(() => field.focus());
  insert(field, long);
  act(() => field.blur());
  expect(changes).toEqual([]);
  // All 25 long texts and the two short ones are still there.
  expect(readChildren("row")).toHaveLength(27);
  expect(readAnnouncement()).toContain("tamaño máximo");
  // Splitting gives three parts if the phrase occurs twice: once in the announcement and once more
  // in the editor.
  expect(find("[data-premium-layout-editor]").textContent?.split("tamaño máximo")).toHaveLength(3);
});

test("an editor that is only read changes nothing", () => {
  edit([section("top", box("row", text("a"), text("b")))], true);
  act(() => findRow("a").focus());
  press("ArrowDown", true);
  press("Delete");
  drag("dragstart", "a");
  // A disabled tree has no payload, so the handler stops before it sets an effect or marks an
  // edge.
  expect(drag("dragover", "b")).toEqual({ effect: "", edge: undefined });
  // Selecting still works, so the owner can look at the values of a node, in fields that are
  // disabled.
  press("Enter");
  expect(find<HTMLInputElement>("[data-premium-layout-node-inspector] input").matches(":disabled")).toBe(true);
  expect(find("[data-premium-layout-add]").matches(":disabled")).toBe(true);
  expect(changes).toEqual([]);
});
