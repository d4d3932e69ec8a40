/*
 * Measures how much of a page a gesture touches, then opens a bare React page with the same
 * amounts to compare with. The counts from `countElements` travel to that page in its address.
 */
import type { BrowserContext, Page } from "playwright-core";

interface Elements {
  /** Elements of the page that the gesture leaves alone. */
  kept: number;
  drawn: number;
}

export async function countElements(page: Page, act: () => Promise<unknown>): Promise<Elements> {
  const watch = await page.evaluateHandle(() => {
    // A set counts a node once, however often the gesture changes it.
    const drawn = new Set<Node>();
    const observer = new MutationObserver((changes) => {
      for (const { type, target, addedNodes } of changes) {
        // A parent whose list of children changed doesn't count as drawn itself; what was added to
        // it does, along with everything inside.
        if (type !== "childList") drawn.add(target);
        for (const node of addedNodes) {
          if (node instanceof Element) for (const element of [node, ...node.querySelectorAll("*")]) drawn.add(element);
        }
      }
    });
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
    return { observer, drawn };
  });
  // The observer has to be in place before the gesture and is read after it. The handle keeps both
  // it and the set alive in the page meanwhile.
  await act();
  return watch.evaluate(({ observer, drawn }) => {
    observer.disconnect();
    return { kept: document.querySelectorAll("*").length - drawn.size, drawn: drawn.size };
  });
}

/** A page of nothing but React and as many elements, and the same gesture there. */
export async function openBarePage(device: BrowserContext, siteUrl: string, { kept, drawn }: Elements) {
  const page = await device.newPage();
  await page.goto(`${siteUrl}/bench/pages/bareReact.html?kept=${kept}&drawn=${drawn}`);
  await page.getByRole("textbox").focus();
  return {
    page,
    type: () => page.keyboard.press("a"),
    // Sends the click event alone, without moving a pointer or pressing a mouse button.
    press: () => page.getByRole("button").dispatchEvent("click"),
    undo: () => page.keyboard.press("Backspace"),
  };
}
