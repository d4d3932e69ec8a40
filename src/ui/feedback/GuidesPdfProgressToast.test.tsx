import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  clearGuideJobProgress,
  getGuideJobProgress,
  startGuideJobProgress,
  updateGuideJobProgress,
} from "../../core/runtime/guideJobProgress";
import { find, prepareTestPage } from "../controls/testing/testPage";
import { GuidesPdfProgressToast } from "./GuidesPdfProgressToast";

const show = prepareTestPage();

beforeEach(() => {
  vi.useFakeTimers();
  show(<GuidesPdfProgressToast />);
  act(() => void startGuideJobProgress("guides-1"));
});
afterEach(() => {
  for (const jobId of ["guides-1", "guides-2"]) act(() => void clearGuideJobProgress(jobId));
});

const toast = () => document.querySelector<HTMLElement>(".quorvi-guides-toast");

function send(type: string, clientX = 0, clientY = 0): void {
  const event = new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, clientX, clientY });
  act(() => void toast()?.dispatchEvent(event));
}

function drag(x: number, y: number): void {
  send("pointerdown");
  send("pointermove", x, y);
  expect(toast()?.style.translate).toBe(`${x}px ${y}px`);
}

test("it tells how far the running job is, and goes with it", () => {
  act(() => void updateGuideJobProgress("guides-1", { percent: 40, message: "Guía 4 de 10" }));
  expect(toast()?.textContent).toBe("Generando PDF unificado de guíasGuía 4 de 1040%");
  expect(find("[role=progressbar]").getAttribute("aria-valuenow")).toBe("40");
  act(() => void clearGuideJobProgress("guides-1"));
  expect(toast()).toBeNull();
});

test.each([
  { name: "too short a drag", end: "pointerup", x: 30, y: 20 },
  { name: "a drag that the browser takes over", end: "pointercancel", x: 100, y: 0 },
])("after $name it springs back", ({ end, x, y }) => {
  drag(x, y);
  send(end, x, y);
  act(() => vi.advanceTimersByTime(1_000));
  expect(toast()?.style.translate).toBe("0px 0px");
});

test.each([
  { x: 112, y: 56, end: "448px 224px" },
  { x: 0, y: -40, end: "0px -168px" },
])("thrown by $x, $y it flies to $end and stays away until the next job", ({ x, y, end }) => {
  drag(x, y);
  send("pointerup", x, y);
  expect(toast()?.style.translate).toBe(end);
  act(() => vi.advanceTimersByTime(219));
  expect(toast()).not.toBeNull();
  act(() => vi.advanceTimersByTime(1));
  expect(toast()).toBeNull();
  expect(getGuideJobProgress()).toMatchObject({ jobId: "guides-1", dismissed: true });

  act(() => {
    clearGuideJobProgress("guides-1");
    startGuideJobProgress("guides-2");
  });
  expect(toast()?.style.translate).toBe("0px 0px");
});
