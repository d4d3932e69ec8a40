import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../controls/testing/testPage";
import { ResponsiveNumber } from "./ResponsiveNumber";

const show = prepareTestPage();

test("a number shrinks to its box, and small changes of the box leave it alone", () => {
  vi.useFakeTimers();
  const sizes = { box: 108, content: 250 };
  let noticeResize = () => {};
  vi.stubGlobal(
    "ResizeObserver",
    class {
      constructor(notice: () => void) {
        noticeResize = notice;
      }
      observe() {}
      disconnect() {}
    },
  );
  vi.spyOn(Element.prototype, "clientWidth", "get").mockImplementation(() => sizes.box);
  vi.spyOn(Element.prototype, "scrollWidth", "get").mockImplementation(() => sizes.content);
  show(<ResponsiveNumber value="$ 128.275.694" align="right" />);
  const content = find(".quorvi-responsive-number__content");
  const measure = (changes: Partial<typeof sizes>) => {
    Object.assign(sizes, changes);
    noticeResize();
    act(() => vi.advanceTimersByTime(20));
    return content.style.getPropertyValue("--quorvi-number-scale");
  };
  expect(measure({})).toBe("0.4");
  expect(measure({ box: 109 })).toBe("0.4");
  expect(measure({ box: 133 })).toBe("0.5");
  expect(measure({ box: 300 })).toBe("1");
  expect(content.style.getPropertyValue("--quorvi-number-origin")).toBe("right center");
});
