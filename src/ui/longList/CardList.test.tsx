/*
 * Draws a list of a single card and checks that no empty space is kept above or below it.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { CardList } from "./CardList";

test("nothing but what follows comes after the last card", () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  class NoObserver {
    observe = vi.fn();
    disconnect = vi.fn();
  }
  vi.stubGlobal("ResizeObserver", NoObserver);
  const page = document.createElement("div");
  const root = createRoot(page);
  act(() =>
    root.render(
      <CardList items={["Arroz"]} readKey={(name) => name}>
        {(name) => name}
      </CardList>,
    ),
  );
  // They come in page order: the space above, the list itself, which sets no height, and the space
  // below.
  const spaces = [...page.querySelectorAll<HTMLElement>("ul, ul ~ div, div:has(+ ul)")].map(
    ({ style }) => style.height,
  );
  expect(spaces).toEqual(["0px", "", "0px"]);
  act(() => root.unmount());
});
