/*
 * Runs recordVoice against a fake recorder and a fake microphone, once until the note is full and
 * once without any recorder. Both tests share the microphone's mock, so its calls add up unless
 * they are cleared.
 */
import { expect, test, vi } from "vitest";
import { recordVoice } from "./voiceRecording";

/** A recorder that returns a kilobyte in each chunk, and half a kilobyte at the end. */
class FakeRecorder {
  static last: FakeRecorder;
  state = "inactive";
  mimeType = "audio/mp4";
  ondataavailable = (_chunk: { data: Blob }) => {};
  onstop = () => {};
  constructor() {
    FakeRecorder.last = this;
  }
  start() {
    this.state = "recording";
  }
  deliver = (bytes = 1_000) => this.ondataavailable({ data: new Blob(["a".repeat(bytes)]) });
  stop() {
    this.state = "inactive";
    // The last chunk and the stop event come after stop() has returned, so recordVoice must still
    // collect data while the state is already "inactive".
    queueMicrotask(() => {
      this.deliver(500);
      this.onstop();
    });
  }
}

const microphone = { stop: vi.fn() };
vi.stubGlobal("navigator", { mediaDevices: { getUserMedia: async () => ({ getTracks: () => [microphone] }) } });

test("a note ends before it is too long, under the name of what the phone records, and frees the microphone", async () => {
  vi.stubGlobal("MediaRecorder", FakeRecorder);
  const onFull = vi.fn();
  const { sound } = await recordVoice(10_000, onFull);
  while (FakeRecorder.last.state === "recording") FakeRecorder.last.deliver();
  const note = await sound;
  // At 8,000 bytes the forecast is 8,000 + 2 × 1,000 = 10,000, which still fits. At 9,000 it is
  // 11,000, so the recording stops, and the final 500 bytes make 9,500.
  expect(note).toMatchObject({ type: "audio/mp4", size: 9_500 });
  expect(onFull).toHaveBeenCalledTimes(1);
  expect(microphone.stop).toHaveBeenCalled();
});

test("a device that can't record keeps no microphone open", async () => {
  vi.stubGlobal("MediaRecorder", undefined);
  microphone.stop.mockClear();
  await expect(recordVoice(10_000, () => {})).rejects.toThrow();
  expect(microphone.stop).toHaveBeenCalledTimes(1);
});
