/*
 * Renders stored trees through the real renderer and checks the resulting page by the node ids in
 * its data attributes. The cases cover what buyers and the editor see, how nodes are chosen, how
 * styles are resolved for a screen, readable text colours and the framing of photos. The helpers
 * below build the same small tree for nearly all of them.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PremiumBuilderImageViewport } from "./PremiumBuilderImageViewport";
import { PremiumBuilderLayoutRenderer } from "./PremiumBuilderLayoutRenderer";

const show = prepareTestPage();

const findNode = (id: string) => find(`[data-premium-layout-render-node="${id}"]`);
/**
 * Wraps the given elements in a container "box" inside a section "top", so a test can count what
 * was drawn by looking at the children of "box".
 */
const treeOf = (...children: object[]) => [
  { id: "top", nodeType: "section", children: [{ id: "box", nodeType: "container", children }] },
];
/**
 * Leads to another site but doesn't ask for a new tab, which lets a test tell "rel" and "target"
 * apart.
 */
const link = { id: "a", kind: "link", props: { label: "Visítanos", href: "https://finca.example" } };

test("buyers see what is there, the editor also what is missing", () => {
  const value = treeOf(
    { id: "photo", kind: "image", props: { src: "/foto.jpg", alt: "Finca" } },
    { id: "goods", kind: "productCollection", props: { limit: 3 } },
    { id: "slot", kind: "slot" },
    { id: "words", kind: "text", props: { text: "<b>Hola</b>", as: "h2" } },
    link,
  );
  // Returns undefined, which stands for a shop that has no products to show.
  const renderProductCollection = vi.fn();
  show(
    <PremiumBuilderLayoutRenderer value={value} mode="storefront" renderProductCollection={renderProductCollection} />,
  );
  // Of the five elements, the photo, the collection and the slot have nothing to show a buyer.
  // Only the text and the link remain.
  expect(findNode("box").children).toHaveLength(2);
  // Markup in a text is shown as characters and doesn't become an element.
  expect(findNode("words").outerHTML).toMatch(/^<h2.*&lt;b&gt;Hola/);
  expect(findNode("a").getAttribute("rel")).toBe("noopener noreferrer");
  expect(findNode("a").hasAttribute("target")).toBe(false);
  expect(renderProductCollection).toHaveBeenCalledWith({
    node: expect.objectContaining({ id: "goods" }),
    props: expect.objectContaining({ limit: 3 }),
    breakpoint: "desktop",
    mode: "storefront",
    ground: "#ffffff",
  });

  // Neither "preview" nor "phone" is a known choice, so the renderer falls back to "canvas" and
  // "desktop", as the last check confirms.
  show(<PremiumBuilderLayoutRenderer value={value} mode="preview" breakpoint="phone" />);
  expect(findNode("box").textContent).toBe("Imagen sin recursoColección de productosContenido<b>Hola</b>Visítanos");
  expect(find("[data-premium-layout-renderer]").dataset).toMatchObject({
    premiumLayoutMode: "canvas",
    premiumLayoutBreakpoint: "desktop",
  });
});

test("in the editor a press chooses one node and leads nowhere", () => {
  const onSelect = vi.fn();
  show(<PremiumBuilderLayoutRenderer value={treeOf(link)} selectedId="a" onSelect={onSelect} />);
  // Without "cancelable", preventDefault would have no effect and defaultPrevented would stay
  // false.
  const press = new MouseEvent("click", { bubbles: true, cancelable: true });
  findNode("a").dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
  // The link lies inside "box" and "top", yet there is a single call: a press isn't reported again
  // for the outer nodes.
  expect(onSelect.mock.calls.map(([id]) => id)).toEqual(["a"]);
  expect(findNode("a").style.outlineWidth).toBe("2px");
  findNode("box").dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  expect(onSelect).toHaveBeenLastCalledWith("box", expect.anything(), expect.anything());
});

test("a press belongs to the node that was pressed", () => {
  show(<PremiumBuilderLayoutRenderer value={treeOf(link)} mode="storefront" />);
  // Presses the label inside the link, so the event has to bubble up to the node. act applies the
  // state change before the states are read.
  act(() => void findNode("a").firstElementChild?.dispatchEvent(new MouseEvent("pointerdown", { bubbles: true })));
  const states = ["a", "box"].map((id) => findNode(id).dataset.premiumLayoutRenderState);
  expect(states).toEqual(["active", "base"]);
});

test("a tablet shows what is set for it, and leaves out what is hidden there", () => {
  // Sets only the upper padding for the tablet and says nothing about the corners, which is where
  // the two style modes differ.
  const own = { hidden: false, style: { padding: { top: 8 } } };
  const value = treeOf(
    { id: "hidden", kind: "text", responsive: { tablet: { hidden: true } } },
    { id: "button", kind: "button", style: { padding: { top: 20 }, borderRadius: 3 }, responsive: { tablet: own } },
  );
  const drawn = { value, mode: "storefront", breakpoint: "tablet" };
  show(<PremiumBuilderLayoutRenderer {...drawn} />);
  expect(findNode("box").children).toHaveLength(1);
  // The tablet's 8 replaces the general 20, while the radius of 3 is kept from the general style.
  expect(findNode("button").style).toMatchObject({ padding: "8px 0px 0px", borderRadius: "3px" });
  show(<PremiumBuilderLayoutRenderer {...drawn} styleMode="complete" />);
  // In the "complete" mode the tablet's style stands alone: the radius of 3 isn't taken over and
  // becomes 0.
  expect(findNode("button").style).toMatchObject({ padding: "8px 0px 0px", borderRadius: "0px" });
});

test("letters can be read on the colour behind them, unless their owner chose both", () => {
  // A light yellow, on which white letters would be hard to read.
  const designSystem = { tokens: { color: { primary: "#fde047" } } };
  const own = { id: "own", kind: "button", style: { color: "#ffffff" } };
  const [section] = treeOf({ id: "usual", kind: "button" }, own);
  const value = [{ ...section, style: { backgroundColor: "#0b0f19" } }];
  show(<PremiumBuilderLayoutRenderer value={value} designSystem={designSystem} />);
  const readColors = (...ids: string[]) => ids.map((id) => findNode(id).style.color);
  const [dark, light] = ["rgb(17, 17, 17)", "rgb(255, 255, 255)"];
  // The section's text turns light on the dark ground and the usual button gets dark letters on
  // yellow. The third keeps the white that was set on it.
  expect(readColors("top", "usual", "own")).toEqual([light, dark, light]);

  // The colour of an outer box counts, too. By default, texts and links are dark.
  const card = { id: "card", nodeType: "container", style: { backgroundColor: "#0b0f19" }, children: [link] };
  // The link has no background of its own and takes its light colour from the dark card. The box
  // around the card gets no colour at all.
  show(<PremiumBuilderLayoutRenderer value={treeOf(card)} />);
  expect(readColors("box", "card", "a")).toEqual(["", light, light]);
});

test("a photo has the form that its owner gave it", async () => {
  const settings = { imageCrop: { mask: "circle", aspectRatio: "1:1" } };
  show(<PremiumBuilderImageViewport settings={settings} src="" />);
  const frame = find("[data-premium-builder-image-viewport]");
  expect(frame.dataset.premiumBuilderImageMask).toBe("circle");
  expect(frame.style.borderRadius).toBe("50%");
  // The settings still hold the circle, but the frame must no longer be rounded.
  show(<PremiumBuilderImageViewport settings={settings} src="" respectMask={false} />);
  expect(find("[data-premium-builder-image-viewport]").style.borderRadius).toBe("");
  // Waits for the photo, which looks for a copy on the device.
  await act(async () => {});
});
