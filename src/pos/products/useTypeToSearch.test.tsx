/*
 * Mounts each of the two typing hooks in a bare component and sends keys to whatever element has
 * the focus, with fake timers so that the test sets the gap between them. Both tests play "AB12"
 * at 10 ms a key and then Enter. They check that the keys take effect at once, and that Enter puts
 * the sale back as it was before the first one.
 */
import { act, useRef } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { useTypeToOpenSearch, useTypeToSearch } from "./useTypeToSearch";

const show = prepareTestPage();
beforeEach(() => void vi.useFakeTimers());

function SearchField() {
  const field = useRef<HTMLInputElement>(null);
  useTypeToSearch(field);
  return <input ref={field} />;
}

function Cart() {
  const cart = useRef<HTMLDivElement>(null);
  useTypeToOpenSearch(cart);
  return <div ref={cart} />;
}

/**
 * The target is read anew for each key, so once the focus has moved, later keys go to the field.
 */
const press = (key: string) =>
  act(() => void document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));

test("a letter begins a search, unless a code reader typed it", () => {
  const sale = createPosSaleStore({ productSearch: "arroz" });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <SearchField />
    </PosSaleProvider>,
  );
  const field = find("input");
  for (const key of "AB12") {
    press(key);
    expect(document.activeElement).toBe(field);
    // A dispatched keydown writes nothing into the input, so the store is changed by hand. It
    // holds "2" when Enter comes.
    sale.setState({ productSearch: key });
    vi.advanceTimersByTime(10);
  }
  press("Enter");
  expect(sale.getState().productSearch).toBe("arroz");
});

test("a letter opens the search where no products stand beside the cart, and a reader's code closes it again", () => {
  const sale = createPosSaleStore({ productSearch: "arroz" });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <Cart />
    </PosSaleProvider>,
  );
  for (const key of "AB12") {
    press(key);
    expect(sale.getState().isProductSearchOpen).toBe(true);
    vi.advanceTimersByTime(10);
  }
  press("Enter");
  expect(sale.getState()).toMatchObject({ isProductSearchOpen: false, productSearch: "arroz" });
});
