import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { Notification } from "../../../ui/feedback/notification";
import { BuyerNotice } from "./BuyerNotice";

const CODE = "../../../ui/feedback/TopBanner";

const show = prepareTestPage();

async function tell(msg: string): Promise<void> {
  await act(async () => show(<BuyerNotice notification={{ msg } as Notification} onClose={vi.fn()} />));
}

test("a notice whose code couldn't be loaded costs buyers that one alone", async () => {
  const load = vi.fn().mockRejectedValue(new Error("No network"));
  vi.doMock(CODE, load);
  await tell("Agregado al carrito");
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  expect(document.body.textContent).toBe("");

  vi.doMock(CODE, () => ({ TopBanner: ({ notification }: { notification: Notification }) => notification.msg }));
  await tell("No se envió");
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(document.body.textContent).toBe("No se envió");
  });
});
