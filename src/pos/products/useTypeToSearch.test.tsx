import { act, useRef } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { useTypeToSearch } from "./useTypeToSearch";

const show = prepareTestPage();
beforeEach(() => void vi.useFakeTimers());

function SearchField() {
  const field = useRef<HTMLInputElement>(null);
  useTypeToSearch(field);
  return <input ref={field} />;
}

test("a letter begins a search, unless a code reader typed it", () => {
  const sale = createPosSaleStore({ productSearch: "arroz" });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <SearchField />
    </PosSaleProvider>,
  );
  const field = find("input");
  const press = (key: string) =>
    act(() => void document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  for (const key of "AB12") {
    press(key);
    expect(document.activeElement).toBe(field);
    sale.setState({ productSearch: key });
    vi.advanceTimersByTime(10);
  }
  press("Enter");
  expect(sale.getState().productSearch).toBe("arroz");
});
