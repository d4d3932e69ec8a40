/*
 * Checks that a page made by `lazyPage` is drawn without a wait once its code was loaded ahead,
 * and that loading ahead later leaves an open page alone.
 */
import { act, Suspense } from "react";
import { expect, test } from "vitest";
import { find, prepareTestPage } from "../controls/testing/testPage";
import { lazyPage } from "./lazyWindow";

const show = prepareTestPage();

const Notes = () => <input aria-label="Notas" />;
const findNotes = () => find<HTMLInputElement>("input");

function preparePage() {
  const Page = lazyPage(async () => ({ default: Notes }));
  const open = () =>
    show(
      <Suspense>
        <Page onClose={() => {}} />
      </Suspense>,
    );
  return { Page, open };
}

test("a page whose code was loaded ahead is there at once", async () => {
  const { Page, open } = preparePage();
  await Page.loadAhead();
  open();
  expect(findNotes()).toBeTruthy();
});

test("a page that was opened before keeps what was typed when its code is loaded ahead", async () => {
  const { Page, open } = preparePage();
  await act(async () => open());
  // Written straight into the element, which React doesn't control: if the page were mounted anew,
  // the field would be empty.
  findNotes().value = "Pan";
  await Page.loadAhead();
  open();
  expect(findNotes().value).toBe("Pan");
});
