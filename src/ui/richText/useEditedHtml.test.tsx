/*
 * Checks that a text reported after the typing pause has reached the parent's state before the
 * next click. The small form stands in for a parent: `useEditedHtml` reports into its state, and
 * its button saves that state.
 */
import { useRef, useState } from "react";
import { expect, test, vi } from "vitest";
import { find, findButton, prepareTestPage } from "../controls/testing/testPage";
import { useEditedHtml } from "./useEditedHtml";

const show = prepareTestPage();

function Form({ save }: { save: (html: string) => void }) {
  const area = useRef<HTMLDivElement>(null);
  const [html, setHtml] = useState("");
  const { reportSoon } = useEditedHtml(area, html, setHtml);
  // The button saves the `html` of the last render, so a report that hasn't been drawn yet would
  // be missing from what it saves.
  return (
    <>
      <div ref={area} onInput={reportSoon} />
      <button type="button" onClick={() => save(html)}>
        Guardar
      </button>
    </>
  );
}

test("whoever saves in the moment after typing saves the last words, too", () => {
  vi.useFakeTimers();
  const save = vi.fn();
  show(<Form save={save} />);
  // From here on, the page is drawn when the browser finds the time.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  const text = find("div > div");
  text.textContent = "Sin azúcar";
  text.dispatchEvent(new InputEvent("input", { bubbles: true }));
  // Longer than the typing pause of 240 ms, so the report has run by the time of the click.
  vi.advanceTimersByTime(1_000);
  findButton("Guardar").click();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // The bare text comes back in a paragraph, as reading the area cleans up its markup.
  expect(save).toHaveBeenCalledWith("<p>Sin azúcar</p>");
});
