/*
 * Renders voice notes and sends media events to their audio elements by hand, with `play` and
 * `pause` replaced on the shared prototype. This checks which player gets paused and when a note
 * falls back to a file link.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ChatContext, type ChatStore } from "../app/chatState";
import { normalizeChatMessage } from "../records/chatMessage";
import { VoiceNote } from "./VoiceNotePlayer";

const show = prepareTestPage();

const readNote = (fileUrl: string) => normalizeChatMessage({ type: "audio", fileUrl });

test("a voice note that begins ends the one before it", () => {
  const pause = vi.spyOn(HTMLMediaElement.prototype, "pause").mockImplementation(() => {});
  show(
    <>
      <VoiceNote message={readNote("data:audio/webm;base64,AA")} />
      <VoiceNote message={readNote("data:audio/webm;base64,BB")} />
    </>,
  );
  const [first, second] = document.querySelectorAll("audio");
  // Forgets calls made while rendering, so that only those caused by the play event count.
  pause.mockClear();
  act(() => void second?.dispatchEvent(new Event("play")));
  // `contexts` holds the element each call was made on, so this also proves that the second note
  // didn't pause itself.
  expect(pause.mock.contexts).toEqual([first]);
});

test("a phone that can't play a voice note offers it as a file, but not when somebody only paused it", async () => {
  vi.spyOn(HTMLMediaElement.prototype, "pause").mockImplementation(() => {});
  const interrupted = new DOMException("The play() request was interrupted", "AbortError");
  vi.spyOn(HTMLMediaElement.prototype, "play").mockRejectedValue(interrupted);
  show(
    <ChatContext value={{} as ChatStore}>
      <VoiceNote message={readNote("data:audio/ogg;codecs=opus;base64,AA")} />
    </ChatContext>,
  );
  const player = document.querySelector("audio");
  // The async `act` lets the rejected `play()` be handled before the check that the same player is
  // still there.
  await act(async () => find('[aria-label="Reproducir"]').click());
  expect(document.querySelector("audio")).toBe(player);
  act(() => void player?.dispatchEvent(new Event("error")));
  expect(document.body.textContent).toContain("Este teléfono no puede reproducir esta nota");
  // The extension comes from the data URL: `\w+` stops at the semicolon, so
  // `audio/ogg;codecs=opus` gives `ogg`.
  expect(document.querySelector("a")?.download).toBe("Nota de voz.ogg");
});
