const BACK = { facingMode: "environment" };
const BACK_ONLY = { facingMode: { exact: "environment" } };
const FRONT = { facingMode: "user" };
const FRONT_ONLY = { facingMode: { exact: "user" } };

/** Fine enough for the thin lines of a small bar code, and quick to read. */
const PICTURE = { width: { ideal: 1_280 }, height: { ideal: 720 } };

/** The first camera that starts: on a phone the one at its back, on a computer the one that faces the person. */
export async function openCamera({ isDesktop }: { isDesktop: boolean }): Promise<MediaStream> {
  let failure: unknown;
  for await (const camera of listCameras(isDesktop)) {
    try {
      return await navigator.mediaDevices.getUserMedia({ video: { ...PICTURE, ...camera } });
    } catch (error) {
      failure = error;
      // Somebody who refuses means every camera, and isn't asked again for each.
      if (error instanceof DOMException && error.name === "NotAllowedError") break;
    }
  }
  throw failure;
}

async function* listCameras(isDesktop: boolean): AsyncGenerator<MediaTrackConstraints> {
  yield* isDesktop ? [FRONT, BACK_ONLY, BACK, FRONT_ONLY] : [BACK_ONLY, BACK, FRONT_ONLY, FRONT];
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => []);
  for (const { kind, deviceId } of devices) {
    if (kind === "videoinput") yield { deviceId: { exact: deviceId } };
  }
}
