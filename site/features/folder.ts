/*
 * Offers a folder of printable files: its calls and file access come from shared helpers, and
 * seeding adds one folder to the course.
 */
import { listsActivities, logsViews } from '../activities';
import { learners } from '../file-access';
import { drawPdf } from '../seed/pdf';
import { drawCover, drawPond } from '../seed/pictures';
import type { SiteFeature } from './feature';

/**
 * The keys are paths, with slashes between folder names, so one flat object describes nested
 * folders. The drawings are made once, when the module loads, and serve each site seeded
 * afterwards.
 */
const FILES = {
  'Packing list.txt': 'Boots, a jar with a lid, a pencil, a towel, something warm to drink.\n',
  'Maps/The pond.svg': drawPond(),
  'Maps/The way there.pdf': drawPdf(
    'The way to the pond',
    'Leave the school by the back gate.',
    'Follow the blue posts for ten minutes.',
    'When your feet get wet, you are there.',
  ),
  'Worksheets/Spring/Count the eggs.pdf': drawPdf('Count the eggs', 'Date:', 'Clumps:', 'Strings:', 'Folded leaves:'),
  'Worksheets/Spring/Reeds to colour in.svg': drawCover('pond', '#ffffff'),
  'Worksheets/Summer/Who eats whom.pdf': drawPdf('Who eats whom', 'Draw an arrow from each meal to its eater.'),
};

export const folderFeature: SiteFeature = {
  functions: {
    mod_folder_get_folders_by_courses: listsActivities('folder', 'folders', () => ({})),
    mod_folder_log_view: logsViews('folder', 'folderid'),
  },
  files: { 'mod_folder/content': learners },
  // Hands the files to the lesson as its contents and returns an empty object, since the folder
  // keeps no records of its own.
  seed(school) {
    const about = '<p>Everything that you may want to print.</p>';
    const plan = { type: 'folder', name: 'Maps and worksheets', about, contents: FILES };
    school.addLesson(school.findSection('Welcome'), plan);
    return {};
  },
};
