/**
 * Loads the scripts of advertising networks. Each script takes over a queue of calls from the page, whose name and form
 * the network prescribes. Calls are collected there until the script has loaded, and are lost if it never does.
 */
type Call = (...call: unknown[]) => void;

interface MetaQueue extends Call {
  /** Set by the network's script. */
  callMethod?: Call;
  queue: unknown[];
  push: Call;
  loaded: boolean;
  version: string;
}

/**
 * An array of collected calls that also carries one function for each method name, such as
 * `track`.
 */
type TikTokQueue = unknown[] & Record<string, Call | undefined>;

/**
 * The part of `window.ttq` that manages pixels. `_i` holds a queue for each pixel id, `_t` the
 * time of its loading and `_o` an object that starts empty.
 */
interface TikTokHome {
  methods: readonly string[];
  instance(pixelId: string): TikTokQueue;
  load(pixelId: string): void;
  _i: Record<string, TikTokQueue & { _u?: string }>;
  _t: Record<string, number>;
  _o: Record<string, object>;
}

declare global {
  interface Window {
    dataLayer?: unknown[];
    gtag?: Call;
    fbq?: MetaQueue;
    _fbq?: MetaQueue;
    ttq?: TikTokQueue & TikTokHome;
    TiktokAnalyticsObject?: string;
  }
}

const TIKTOK_LIBRARY = "https://analytics.tiktok.com/i18n/pixel/events.js";
const TIKTOK_METHODS = "page track identify instances debug on off once ready alias group enableCookie".split(" ");

/** The ids of the tags that were already initialized on this page. */
const startedPixels = new Set<string>();

export function loadGoogleAdsTag(tagId: string): Call {
  window.dataLayer ??= [];
  const { dataLayer } = window;
  // An existing `gtag` is kept. A new one writes to the list that was found or created just above,
  // so that list must exist first.
  window.gtag ??= function gtag() {
    // biome-ignore lint/complexity/noArguments: Google's script reads no other kind of list
    dataLayer.push(arguments);
  };
  // These three calls are queued once for each tag, ahead of its first event, because the list
  // keeps the order in which calls were made.
  if (isNewPixel(tagId)) {
    window.gtag("js", new Date());
    const granted = ["ad_storage", "analytics_storage", "ad_user_data", "ad_personalization"];
    window.gtag("consent", "update", Object.fromEntries(granted.map((use) => [use, "granted"])));
    // The automatic page view is off because `catalog_visit` is itself reported as `page_view`;
    // otherwise one visit would count twice.
    window.gtag("config", tagId, { send_page_view: false, anonymize_ip: true });
  }
  const source = `https://www.googletagmanager.com/gtag/js?id=${encodeURIComponent(tagId)}`;
  injectExternalScript(`quorvi-google-ads-${tagId}`, source);
  return window.gtag;
}

export function loadMetaPixel(pixelId: string): Call {
  window.fbq ??= createMetaQueue();
  window._fbq ??= window.fbq;
  // Several pixels share this one queue and script, so each id needs its own "init", and events
  // name their pixel through "trackSingle".
  if (isNewPixel(pixelId)) window.fbq("init", pixelId);
  injectExternalScript("quorvi-meta-pixel", "https://connect.facebook.net/en_US/fbevents.js");
  return window.fbq;
}

function createMetaQueue(): MetaQueue {
  // The function refers to `queue`, which is assigned only when `Object.assign` returns. That
  // works because nothing calls it earlier. Once `callMethod` is set, calls go straight to it and
  // no longer into the list.
  const queue: MetaQueue = Object.assign(
    (...call: unknown[]) => {
      if (queue.callMethod) queue.callMethod(...call);
      else queue.queue.push(call);
    },
    { queue: [], push: (...call: unknown[]) => queue(...call), loaded: true, version: "2.0" },
  );
  return queue;
}

export function loadTikTokPixel(pixelId: string): TikTokQueue {
  window.TiktokAnalyticsObject ??= "ttq";
  window.ttq ??= createTikTokQueue();
  // Loading has to come before `instance`. For an id that isn't in `_i`, `instance` returns a new
  // queue that is stored nowhere, and calls made on it would be lost.
  if (isNewPixel(pixelId)) window.ttq.load(pixelId);
  return window.ttq.instance(pixelId);
}

function createTikTokQueue(): TikTokQueue & TikTokHome {
  const pixels: TikTokHome["_i"] = {};
  const home: TikTokHome = {
    methods: TIKTOK_METHODS,
    _i: pixels,
    _t: {},
    _o: {},
    instance: (pixelId) => addTikTokMethods(pixels[pixelId] ?? newTikTokQueue()),
    load(pixelId) {
      // Loading an id again would replace its queue and drop the calls in it, which is why
      // `isNewPixel` guards the call.
      pixels[pixelId] = Object.assign(newTikTokQueue(), { _u: TIKTOK_LIBRARY });
      home._t[pixelId] = Date.now();
      home._o[pixelId] = {};
      const query = new URLSearchParams({ sdkid: pixelId, lib: "ttq" });
      injectExternalScript(`quorvi-tiktok-pixel-${pixelId}`, `${TIKTOK_LIBRARY}?${query}`);
    },
  };
  // The copy shares the objects `_i`, `_t` and `_o` with `home`, so what `load` writes there also
  // shows on `window.ttq`.
  return Object.assign(addTikTokMethods(newTikTokQueue()), home);
}

const newTikTokQueue = () => [] as unknown[] as TikTokQueue;

function addTikTokMethods(queue: TikTokQueue): TikTokQueue {
  // Each call is stored with its method's name in front: `track("ViewContent", details)` becomes
  // `["track", "ViewContent", details]`.
  for (const method of TIKTOK_METHODS) queue[method] = (...call) => void queue.push([method, ...call]);
  return queue;
}

/**
 * Asking also marks the id, so the answer is true once for each id until the page is loaded anew.
 */
function isNewPixel(id: string): boolean {
  const isNew = !startedPixels.has(id);
  startedPixels.add(id);
  return isNew;
}

/**
 * The element's id decides whether a script is there already; the source isn't compared. The
 * loaders can therefore call this for every event.
 */
function injectExternalScript(id: string, source: string): void {
  if (document.getElementById(id)) return;
  const script = document.createElement("script");
  Object.assign(script, { id, src: source, async: true, referrerPolicy: "strict-origin-when-cross-origin" });
  document.head.append(script);
}
