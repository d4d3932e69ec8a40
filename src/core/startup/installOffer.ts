/** Some browsers offer to install a page themselves, and let it choose the moment, once. */
interface InstallOffer extends Event {
  prompt(): Promise<unknown>;
}

let offer: InstallOffer | undefined;

/** Keeps the browser's offer from the page's first moment on: on a slow computer it comes before the shop's code. */
export function keepInstallOffer(): void {
  window.addEventListener("beforeinstallprompt", (event) => {
    event.preventDefault();
    offer = event as InstallOffer;
  });
}

export function takeInstallOffer(): InstallOffer | undefined {
  const taken = offer;
  offer = undefined;
  return taken;
}
