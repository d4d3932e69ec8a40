/** Browsers inside social applications tell nothing about the keyboard: its height is estimated there. */
const META_APPS = /FBAN|FBAV|FB_IAB|FBIOS|FB4A|Instagram|Messenger/i;
const TIKTOK = /TikTok|musical_ly|musically|BytedanceWebview|ByteDance|Aweme|TTWebView|TTNet/i;

const SMALLEST_LAYOUT_PX = 160;

export function isTikTokBrowser(userAgent: string, referrer = ""): boolean {
  // `new URL` throws on an empty or malformed referrer, so that is checked first.
  const host = URL.canParse(referrer) ? new URL(referrer).hostname : "";
  return TIKTOK.test(userAgent) || TIKTOK.test(referrer) || /(^|\.)tiktok\.com$/i.test(host);
}

export function isSocialInAppBrowser(userAgent: string, referrer = ""): boolean {
  return META_APPS.test(userAgent) || isTikTokBrowser(userAgent, referrer);
}

export function estimateEmbeddedKeyboardHeight(layoutHeight: number): number {
  const height = Math.ceil(layoutHeight);
  // The floor of 81 lies just above `KEYBOARD_OPEN_PX`, so any estimate but 0 counts as an open
  // keyboard. For 170 px, 44% is about 75, which becomes 81.
  return height <= SMALLEST_LAYOUT_PX ? 0 : Math.max(81, Math.round(0.44 * height));
}
