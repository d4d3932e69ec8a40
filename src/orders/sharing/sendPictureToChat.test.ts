/*
 * Sends one picture twice through a mocked Android shell, first with the shell sharing it and then
 * with the shell declining. The second round has to stop at `prepareCopy`, which answers false.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";

test("the shell puts the picture into the customer's chat, and without it on the clipboard no other chat opens", async () => {
  // Kept in a variable because the test changes this same object later to alter the shell's
  // answer.
  const shareBase64File = { shared: true };
  const { calls } = openAndroidShell({ QuorviFileSaver: { shareBase64File } });
  const { sendPictureToChat } = await import("./sendPictureToChat");
  const image = { blob: null, base64Content: "UE5H", mimeType: "image/png" } as const;
  const recipient = { order: { customerPhone: "300 123 4567" }, customers: [] };
  const [showNotification, prepareCopy] = [vi.fn(), vi.fn(async () => false)];
  const send = () =>
    sendPictureToChat(
      { image: Promise.resolve(image), filename: "guia.png" },
      recipient,
      showNotification,
      prepareCopy,
    );

  expect(await send()).toBe(true);
  // The ten digits "300 123 4567" arrive without spaces and with 57 in front.
  expect(calls[0]?.options).toMatchObject({ base64Content: "UE5H", recipientPhone: "573001234567" });
  expect(showNotification).toHaveBeenCalledWith("Comprobante abierto en el chat del cliente");
  expect(prepareCopy).not.toHaveBeenCalled();

  shareBase64File.shared = false;
  expect(await send()).toBe(false);
  // Still the one message of the first round: the refused send adds none.
  expect(showNotification).toHaveBeenCalledOnce();
});
