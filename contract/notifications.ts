/*
 * Describes the notifications of a user, the preferences that decide how they are delivered, and
 * the devices registered for push. Preferences are read as a tree of components, notifications and
 * processors, but written as flat pairs of name and value, so a caller has to build the names from
 * the tree.
 */
import type { Done, NoArgs, PlainText, UnixSeconds } from './common';

export interface SiteNotification {
  id: number;
  useridfrom: number;
  userfromfullname: PlainText;
  profileimageurlfrom: string;
  courseid: number;
  timecreated: UnixSeconds;
  timeread: UnixSeconds;
  mobiletext: string;
  contexturl: string;
}

/**
 * Its `name` becomes the last part of the preference name that is written.
 */
export interface NotificationProcessorState {
  name: string;
  checked: boolean;
}

export interface NotificationComponent {
  displayname: string;
  notifications: {
    displayname: string;
    /**
     * With key "k", a state named "s" and the processors "a" and "b" checked, the pair to send is
     * "k_s" with "a,b"; with none checked the value is "none".
     */
    preferencekey: string;
    processors: {
      name: string;
      displayname: string;
      locked: boolean;
      /**
       * Each processor has its own pair of states, so a change to one state must gather the
       * checked processors of that same state across the whole list.
       */
      loggedin: NotificationProcessorState;
      loggedoff: NotificationProcessorState;
    }[];
  }[];
}

export interface NotificationPreferences {
  disableall: boolean;
  processors: { name: string; displayname: string; hassettings: boolean }[];
  components: NotificationComponent[];
}

/** One installation of the app, as it asks for push notifications. */
export interface PushDevice {
  appid: string;
  uuid: string;
  pushid: string;
  name: string;
  model: string;
  platform: string;
  version: string;
}

export interface NotificationFunctions {
  /** Newest first. */
  core_notification_get_notifications: {
    args: { read: boolean; from: number; limit: number };
    answer: { notifications: SiteNotification[]; total: number };
  };
  core_notification_mark_notification_read: { args: { notificationid: number }; answer: Done };
  core_notification_get_preferences: { args: NoArgs; answer: NotificationPreferences };
  /**
   * A name is a `preferencekey`, "_" and the name of a state, with processor names joined by "," or "none"; or
   * "message_blocknoncontacts" with 1 or 0.
   */
  core_user_update_preferences: {
    /**
     * Values are strings, so even 1 and 0 go as text.
     */
    args: { preferences: { name: string; value: string }[]; disablenotifications?: boolean };
    answer: Done;
  };
  core_push_add_device: { args: PushDevice; answer: Done };
  /**
   * `appid` and `uuid` together name the device here, and `pushid` is not asked for.
   */
  core_user_remove_user_device: { args: { appid: string; uuid: string }; answer: { removed: boolean } };
  core_push_get_devices: {
    args: { appid: string };
    /**
     * This `id` is the `deviceid` that `core_push_update_device` takes.
     */
    answer: { devices: { id: number; model: string; pushid: string; enable: boolean }[] };
  };
  core_push_update_device: { args: { deviceid: number; enable: boolean }; answer: Done };
}
