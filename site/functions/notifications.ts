/*
 * Answers a user's requests about notifications, their preferences and the devices that receive
 * them. Every lookup of a notification or device includes the caller's account id, so somebody
 * else's entry is treated as if it did not exist. Changes are made directly on the records of the
 * site.
 */
import type { SiteNotification } from '@contract/notifications';
import { z } from 'zod';
import { refuse } from '../failure';
import { describePreferences, updatePreferences } from '../notification-preferences';
import type { Account } from '../records/accounts';
import type { Device, Notification } from '../records/notifications';
import type { SiteState } from '../state';
import { type SiteHandlers, id, text } from './define';

export const notificationFunctions = {
  core_notification_get_notifications: {
    params: { read: z.boolean(), from: id, limit: z.int().positive() },
    answer({ read, from, limit }, { site, account }) {
      // A timeread of 0 means unread; the comparison with 0 is made first and its result is
      // matched against read. Newest come first, and the higher id wins at equal times, so the
      // order stays fixed between pages.
      const own = site.records.notifications
        .filter(({ userid, timeread }) => userid === account.id && timeread > 0 === read)
        .sort((one, other) => other.timecreated - one.timecreated || other.id - one.id);
      // Here from is a position, not a page: from 20 with limit 10 gives the places 20 to 29. The
      // total counts all of them.
      return {
        notifications: own.slice(from, from + limit).map((notification) => describe(site, notification)),
        total: own.length,
      };
    },
  },
  core_notification_mark_notification_read: {
    params: { notificationid: id },
    answer({ notificationid }, { site, account }) {
      const found = site.records.notifications.find((own) => own.id === notificationid && own.userid === account.id);
      if (!found) {
        refuse('notfound', 'There is no such notification.');
      }
      // Keeps the time of the first reading when the notification is marked again.
      found.timeread ||= site.now();
      return { status: true };
    },
  },
  core_notification_get_preferences: {
    params: {},
    answer: (_args, call) => describePreferences(call),
  },
  core_user_update_preferences: {
    params: {
      preferences: z.array(z.strictObject({ name: text, value: text })),
      disablenotifications: z.boolean().optional(),
    },
    answer({ preferences, disablenotifications }, call) {
      updatePreferences(call, preferences, disablenotifications);
      return { status: true };
    },
  },
  core_push_add_device: {
    params: { appid: text, uuid: text, pushid: text, name: text, model: text, platform: text, version: text },
    answer(args, { site, account }) {
      const { devices } = site.records;
      const known = findDevice(site, account, args);
      if (known) {
        // The arguments hold no id, userid or enable, so these survive. A device that was switched
        // off stays off when the app registers again.
        Object.assign(known, args);
      } else {
        // Takes the id after that of the last device, so 7 is followed by 8, and an empty list
        // starts at 1. This needs the list to stay in the order of the ids.
        devices.push({ ...args, id: (devices.at(-1)?.id ?? 0) + 1, userid: account.id, enable: true });
      }
      return { status: true };
    },
  },
  core_user_remove_user_device: {
    params: { appid: text, uuid: text },
    answer(args, { site, account }) {
      const known = findDevice(site, account, args);
      // Puts a new array in place, so code must read records.devices afresh and not hold on to the
      // old one. An unknown device removes nothing and is answered with removed false.
      site.records.devices = site.records.devices.filter((device) => device !== known);
      return { removed: known !== undefined };
    },
  },
  core_push_get_devices: {
    params: { appid: text },
    answer: ({ appid }, { site, account }) => ({
      devices: site.records.devices
        .filter((device) => device.userid === account.id && device.appid === appid)
        .map(({ id, model, pushid, enable }) => ({ id, model, pushid, enable })),
    }),
  },
  core_push_update_device: {
    params: { deviceid: id, enable: z.boolean() },
    answer({ deviceid, enable }, { site, account }) {
      const device = site.records.devices.find((own) => own.id === deviceid && own.userid === account.id);
      if (!device) {
        refuse('notfound', 'This device is not registered any more.');
      }
      device.enable = enable;
      return { status: true };
    },
  },
} satisfies SiteHandlers;

/**
 * A device is known by account, app and uuid together. The same uuid under another account is a
 * separate device.
 */
function findDevice(
  { records }: SiteState,
  account: Account,
  { appid, uuid }: Pick<Device, 'appid' | 'uuid'>,
): Device | undefined {
  return records.devices.find((own) => own.userid === account.id && own.appid === appid && own.uuid === uuid);
}

function describe(site: SiteState, notification: Notification): SiteNotification {
  // The contract uses other names: text goes out as mobiletext and url as contexturl.
  const { id, useridfrom, courseid, text: mobiletext, url: contexturl, timecreated, timeread } = notification;
  return { id, useridfrom, ...senderOf(site, useridfrom), courseid, timecreated, timeread, mobiletext, contexturl };
}

/** Also of somebody who has left the school. */
function senderOf(site: SiteState, userid: number): { userfromfullname: string; profileimageurlfrom: string } {
  // If no account is found, name and picture are empty, and the notification is still delivered.
  const sender = site.records.accounts.find((account) => account.id === userid);
  return {
    userfromfullname: sender ? `${sender.firstname} ${sender.lastname}` : '',
    profileimageurlfrom: sender?.pictureurl ?? '',
  };
}
