/*
 * Checks that a newly mounted page head takes the focus when nothing else has it, and leaves it to
 * a field that does.
 */
import { House } from "lucide-react";
import { expect, test } from "vitest";
import { click, find, findButton, prepareTestPage } from "./controls/testing/testPage";
import { PageHead } from "./PageHead";

const show = prepareTestPage();

const Orders = ({ onLeave }: { onLeave: () => void }) => (
  <button type="button" onClick={onLeave}>
    Clientes
  </button>
);

test("whoever comes to a page by a button that is gone goes on from its title, and a field keeps the focus", async () => {
  const openCustomers = () => show(<PageHead icon={House} title="Clientes" />);
  show(<Orders onLeave={openCustomers} />);
  findButton("Clientes").focus();
  click(findButton("Clientes"));
  // The heading takes the focus a frame and a timeout after it is mounted, hence the polling.
  await expect.poll(() => document.activeElement).toBe(find("h1"));

  show(
    <>
      <PageHead key="next" icon={House} title="Inventario" />
      <input />
    </>,
  );
  find("input").focus();
  // Waits as useLostFocus does, one frame and then a timeout, so its check has run before the
  // focus is compared.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  expect(document.activeElement).toBe(find("input"));
});
