#ifndef BOOK_H
#define BOOK_H

#define NAME_MAX_LENGTH 64

// 一人分の連絡先
struct person {
  char name[NAME_MAX_LENGTH];
  char phone[16];
};

int book_read(const char* path, struct person* people, int room);
const struct person* book_find(const struct person* people, int count, const char* name);

#endif
