/** How notices look in the Android shell, whoever shows them: the shell itself, or the system for the push service. */
export const NOTICE_ICON = { smallIcon: "ic_stat_quorvi_notification", iconColor: "#000000" };

export const DEFAULT_CHANNEL = {
  channelId: "quorvi-default",
  channelName: "Quorvi",
  channelDescription: "Avisos importantes de Quorvi",
};
