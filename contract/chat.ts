import type { Activity, Done, Person, UnixSeconds, ZeroOne } from './common';

export interface Chat extends Activity {
  /** The next session. */
  chattime: UnixSeconds;
  /** 0: the next session is not announced. */
  schedule: number;
}

export interface ChatMessage {
  id: number;
  userid: number;
  /** 1: the message tells what happened, such as "enter". */
  system: ZeroOne;
  /** A beep is "beep " and the id of who is called. */
  message: string;
  timestamp: UnixSeconds;
}

export interface ChatFunctions {
  mod_chat_get_chats_by_courses: { args: { courseids: number[] }; answer: { chats: Chat[] } };
  mod_chat_start_session: { args: { chatid: number }; answer: { sessionid: string } };
  /** `lasttime` 0: all. */
  mod_chat_get_messages: {
    args: { sessionid: string; lasttime: UnixSeconds };
    answer: { messages: ChatMessage[]; chatnewlasttime?: UnixSeconds };
  };
  /** `beepid` is the user to call; 0 for none. */
  mod_chat_add_message: {
    args: { sessionid: string; message: string; beepid: number };
    answer: { messageid: number };
  };
  mod_chat_get_users: { args: { sessionid: string }; answer: { users: Person[] } };
  mod_chat_log_view: { args: { chatid: number }; answer: Done };
}
