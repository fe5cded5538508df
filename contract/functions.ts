/*
 * Merges the function maps of the separate areas into two lookup tables, one for calls with a
 * token and one for calls without. Each entry pairs a function name with the shape of its `args`
 * and of its `answer`, and the helper types at the end read those shapes back by name. A generic
 * caller can so derive both the parameters and the result from the one name it is given.
 * Everything here is types, so nothing of it remains at run time. A new area takes part once its
 * interface stands in one of the two `extends` lists, and two areas may share a name only if they
 * declare it with identical types.
 */
import type { OpenAccountFunctions } from './accounts';
import type { AssignmentFunctions } from './assignment';
import type { BadgeFunctions } from './badges';
import type { BookFunctions } from './book';
import type { CalendarFunctions } from './calendar';
import type { ChatFunctions } from './chat';
import type { ChoiceFunctions } from './choice';
import type { CommentFunctions } from './comments';
import type { CompetencyFunctions } from './competencies';
import type { CompletionReportFunctions } from './completion-report';
import type { ContentPackageFunctions } from './content-package';
import type { CourseContentFunctions } from './course';
import type { CourseFunctions } from './courses';
import type { DatabaseFunctions } from './database';
import type { ExternalToolFunctions } from './external-tool';
import type { FeedbackFunctions } from './feedback';
import type { FileFunctions } from './files';
import type { FolderFunctions } from './folder';
import type { ForumFunctions } from './forum';
import type { GlossaryFunctions } from './glossary';
import type { GradeFunctions } from './grades';
import type { LessonFunctions } from './lesson';
import type { MessageFunctions } from './messages';
import type { NoteFunctions } from './notes';
import type { NotificationFunctions } from './notifications';
import type { OverviewFunctions } from './overview';
import type { PageFunctions } from './page';
import type { PluginFunctions } from './plugins';
import type { QuizFunctions } from './quiz';
import type { ResourceFunctions } from './resource';
import type { ScormFunctions } from './scorm';
import type { OpenSiteFunctions, SiteSessionFunctions } from './site';
import type { SurveyFunctions } from './survey';
import type { UrlFunctions } from './url';
import type { UserFunctions } from './users';
import type { WikiFunctions } from './wiki';
import type { WorkshopFunctions } from './workshop';

/** The site functions that need a token, by name, each with its parameters and its answer. */
export interface SiteFunctions
  extends
    SiteSessionFunctions,
    UserFunctions,
    CourseFunctions,
    CourseContentFunctions,
    OverviewFunctions,
    PluginFunctions,
    CommentFunctions,
    FileFunctions,
    AssignmentFunctions,
    QuizFunctions,
    ForumFunctions,
    GlossaryFunctions,
    WikiFunctions,
    DatabaseFunctions,
    FeedbackFunctions,
    SurveyFunctions,
    ChoiceFunctions,
    WorkshopFunctions,
    LessonFunctions,
    ScormFunctions,
    BookFunctions,
    ResourceFunctions,
    PageFunctions,
    UrlFunctions,
    FolderFunctions,
    ExternalToolFunctions,
    ContentPackageFunctions,
    ChatFunctions,
    MessageFunctions,
    NotificationFunctions,
    CalendarFunctions,
    GradeFunctions,
    CompetencyFunctions,
    BadgeFunctions,
    CompletionReportFunctions,
    NoteFunctions {}

/** The site functions that are called without a token. */
export interface OpenFunctions extends OpenSiteFunctions, OpenAccountFunctions {}

/**
 * A union of the literal names, so a misspelt name fails to compile. It follows the `extends` list
 * and needs no upkeep of its own.
 */
export type SiteFunctionName = keyof SiteFunctions;
/**
 * Kept apart from `SiteFunctionName`, so code that takes only one kind of name rejects a name
 * declared only for the other.
 */
export type OpenFunctionName = keyof OpenFunctions;

/**
 * For example, `SiteArgs<'mod_folder_log_view'>` is `{ folderid: number }`. The lookup compiles
 * only while each entry of the map has an `args` member, hence `NoArgs` where there is nothing to
 * send.
 */
export type SiteArgs<Name extends SiteFunctionName> = SiteFunctions[Name]['args'];
/**
 * `SiteAnswer<'core_message_get_unread_count'>` is `{ count: number }`. For a union of names the
 * result is the union of their answers.
 */
export type SiteAnswer<Name extends SiteFunctionName> = SiteFunctions[Name]['answer'];
export type OpenArgs<Name extends OpenFunctionName> = OpenFunctions[Name]['args'];
export type OpenAnswer<Name extends OpenFunctionName> = OpenFunctions[Name]['answer'];
