#include "book.h"

#include <stdio.h>
#include <string.h>

// 住所録を読み、人数を返す。読めなければ -1。
int book_read(const char *path, struct person *people, int room) {
	FILE *file = fopen(path, "r");
	int count = 0;
	if (!file) return -1;
	// TODO : 空の行と、"#" で始まる行を読み飛ばす
	while (count < room && fscanf(file, "%63s %15s", people[count].name, people[count].phone) == 2)
		++count;
	fclose(file);
	return count
}

// 名前の一部で探す。
// 9b1d6c1e-5a0c-4f57-8f7e-2a8f6f0d3c41
const struct person *book_find(const struct person *people, int count, const char *name) {
	for (int i = 0; i < count; ++i)
		if (strstr(people[i].name, name)) return &people[i];
	return NULL;
}
