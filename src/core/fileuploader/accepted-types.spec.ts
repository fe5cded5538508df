/*
 * Checks lists as a site may write them: which names they take, what people are shown and how a
 * name is fitted to them.
 */
import { TestBed } from '@angular/core/testing';
import { CoreAcceptedTypes } from './accepted-types.service';

// Each row holds a list, the names it takes and those it refuses. `undefined` falls back to the
// default of `read`.
test.each([
  [undefined, ['anything.xyz', 'photo.png'], []],
  ['*', ['anything.xyz'], []],
  ['image', ['photo.png', 'scan.TIFF', 'drawing.tga'], ['report.pdf', 'photo', '']],
  ['.pdf, docx;odt', ['a.pdf', 'a.docx', 'a.odt'], ['a.doc', 'a.png']],
  ['application/x-zip-compressed video/*', ['a.zip', 'a.mp4'], ['a.rar']],
  ['document spreadsheet', ['a.docx', 'a.ods'], ['a.pptx']],
  ['.unheardof', ['a.unheardof'], ['a.pdf']],
  ['.pdf somethingelse', ['a.pdf', 'a.png'], []],
])('"%s" takes %j and refuses %j', (list, taken, refused) => {
  const types = TestBed.inject(CoreAcceptedTypes);
  const { mimetypes } = types.read(list);
  // The names to be taken come first and `filter` keeps the order, so one comparison shows both a
  // name wrongly refused and one wrongly taken.
  const accepted = [...taken, ...refused].filter((name) => types.accepts(mimetypes, name));
  expect(accepted).toEqual(taken);
});

test('lists groups with their names, and single types in one line', () => {
  const { info } = TestBed.inject(CoreAcceptedTypes).read('.pdf,archive,text/csv');
  // The archives come first although ".pdf" was listed before them.
  expect(info).toEqual([
    { name: 'assets.mimetypes.group:archive', extlist: '.zip .7z .rar .tar .gz .tgz .bz2 .xz' },
    { extlist: '.pdf .csv' },
  ]);
});

test.each([
  ['.jpg', 'My photo.JPEG', 'My photo.jpg'],
  ['.jpeg .png', 'photo.jpg', 'photo.jpeg'],
  ['image', 'photo.jpeg', 'photo.jpeg'],
  ['.jpg', 'drawing.png', 'drawing.png'],
  ['', 'photo.jpeg', 'photo.jpeg'],
])('where "%s" is allowed, "%s" is called "%s"', (list, name, expected) => {
  const types = TestBed.inject(CoreAcceptedTypes);
  expect(types.fitName(types.read(list), name)).toBe(expected);
});
