/*
 * Taps twice without a pause and checks that the second tap does nothing where the first one's
 * button covered, or gave way to, what is tapped next. Nothing on the page really closes or
 * changes: attributes in the markup alone say which button lies in a dialog or a notice, or is
 * replaced.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../controls/testing/testPage";
import { useSecondTapGuard } from "./useSecondTapGuard";

const show = prepareTestPage();

function Page({ onClick }: { onClick: () => void }) {
  useSecondTapGuard();
  return (
    <>
      <div data-quorvi-modal-backdrop>
        <button type="button" id="save" onClick={onClick} />
        <button type="button" id="remove" data-quorvi-replaced-by-tap onClick={onClick} />
      </div>
      <div data-quorvi-overlay-portal>
        <button type="button" id="retry" onClick={onClick} />
      </div>
      <button type="button" id="charge" onClick={onClick} />
    </>
  );
}

test.each([
  { name: "on what a dialog covered", first: "#save", second: "#charge", place: {}, acts: false },
  { name: "on what a notice covered", first: "#retry", second: "#charge", place: {}, acts: false },
  { name: "on what has taken a button's place", first: "#remove", second: "#save", place: {}, acts: false },
  { name: "on the same dialog", first: "#save", second: "#save", place: {}, acts: true },
  { name: "somewhere else", first: "#save", second: "#charge", place: { clientX: 90 }, acts: true },
])("a second tap $name acts: $acts", ({ first, second, place, acts }) => {
  const onClick = vi.fn();
  show(<Page onClick={onClick} />);
  const tap = (selector: string, details: MouseEventInit = {}) => {
    for (const type of ["pointerdown", "pointerup", "click"]) {
      // Without details both taps are at 0, 0, the same place; the last row moves the second one
      // 90 px away.
      const event = new MouseEvent(type, { bubbles: true, detail: 1, ...details });
      act(() => void find(selector).dispatchEvent(event));
    }
  };
  tap(first);
  tap(second, place);
  expect(onClick).toHaveBeenCalledTimes(acts ? 2 : 1);
  // A click with no press before it, as a key causes, gets through in each case, even right after
  // a swallowed tap.
  act(() => find(second).click());
  expect(onClick).toHaveBeenCalledTimes(acts ? 3 : 2);
});
