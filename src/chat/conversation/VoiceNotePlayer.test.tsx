import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { VoiceNotePlayer } from "./VoiceNotePlayer";

const show = prepareTestPage();

test("a voice note that begins ends the one before it", () => {
  const pause = vi.spyOn(HTMLMediaElement.prototype, "pause").mockImplementation(() => {});
  show(
    <>
      <VoiceNotePlayer source="data:audio/webm;base64,AA" />
      <VoiceNotePlayer source="data:audio/webm;base64,BB" />
    </>,
  );
  const [first, second] = document.querySelectorAll("audio");
  pause.mockClear();
  act(() => void second?.dispatchEvent(new Event("play")));
  expect(pause.mock.contexts).toEqual([first]);
});
