/*
 * Checks how a picture moves from its own address to the resolver's answer and finally to the
 * failure text. The tests fire the image's error event by hand, as each step of that path starts
 * with one.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ResolvedImportImage } from "./ResolvedImportImage";

const show = prepareTestPage();
const SOURCE = "https://tienda.test/1.jpg";
const PICTURE = "data:image/png;base64,QQ==";

/**
 * The async `act` also waits for state updates that follow a settled promise, such as a rejected
 * request.
 */
const failToLoad = () => act(async () => find("img").dispatchEvent(new Event("error")));

/**
 * `change` renders with the same resolver but another source, whose new key resets the failed
 * state.
 */
function open(resolve: () => Promise<string>, failureLabel?: string) {
  const asked = vi.fn(resolve);
  const shared = { sourcePageUrl: "https://tienda.test/", resolver: { resolve: asked }, alt: "Mesa", failureLabel };
  show(<ResolvedImportImage source={SOURCE} {...shared} />);
  const change = (source: string) => show(<ResolvedImportImage source={source} {...shared} />);
  return { asked, change };
}

test("a picture that its site refuses comes from the cloud, and is asked for once", async () => {
  // Holding back the answer keeps the component in "resolving", where the second error must not
  // send another request. The third error hits the recovered picture and ends in failure.
  let answer = (_: string) => {};
  const { asked } = open(() => new Promise((resolve) => (answer = resolve)));
  expect(find("img").getAttribute("src")).toBe(SOURCE);
  await failToLoad();
  expect(find("[role=status]").getAttribute("aria-label")).toBe("Recuperando foto");
  await failToLoad();
  await act(async () => answer(PICTURE));
  expect(find("img").getAttribute("src")).toBe(PICTURE);
  expect(document.querySelector("[role=status]")).toBeNull();
  await failToLoad();
  expect(document.body.textContent).toContain("Foto no disponible");
  expect(asked.mock.calls).toEqual([[{ image: SOURCE, sourcePageUrl: "https://tienda.test/" }]]);
});

test("where there is no picture people read so, until another one is to be shown", async () => {
  const { change } = open(() => Promise.reject(new Error("gone")), "No fue posible");
  await failToLoad();
  expect(document.querySelector("img")).toBeNull();
  expect(document.body.textContent).toContain("No fue posible");
  change("https://tienda.test/2.jpg");
  expect(find("img").getAttribute("src")).toBe("https://tienda.test/2.jpg");
});
